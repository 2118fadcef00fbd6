import { computed, reactive, toRefs } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { RefusedReply } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { TextRemindPlan } from '@/contract/textRemind.ts'
import { dayOf } from '@/domain/days.ts'
import { serverTime } from '@/domain/doseClock.ts'
import { $post, $read, BizError } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now, today } from '@/shell/time/now.ts'
import { askNotificationPermission, unsurePermission } from '@/shell/phone/notificationPermission.ts'
import { failureText, remindAttempts, twice } from '@/shell/records/remindAttempts.ts'
import { announceRemind } from '@/shell/records/remindCreation.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import { isWholePlan, onPhoneDays, toPlanBody } from './textPlan.ts'

export type AddPage = 'choice' | 'text' | 'confirm'

const start = () => ({
  page: 'choice' as AddPage,
  exampleText: '',
  /** the user comes back to his sentence */
  hasAiTag: false,
  /** a sentence is being read */
  isLoading: false,
  /** the last one did not say enough */
  isTooLittle: false,
  /** what was read last, from which sentence, and the day from which the backend counted then */
  read: undefined as { plan: TextRemindPlan; sentence: string; day: string } | undefined,
  /** the phone does not let the application notify */
  tipVisible: false,
  isSaving: false,
})

/** Whatever its code: the backend did not take the sentence. An expired login says nothing of it. */
const refusalOf = (error: unknown): RefusedReply | undefined =>
  error instanceof BizError && error.bizCode !== undefined && String(error.bizCode) !== '1001'
    ? { code: 401 }
    : undefined

/**
 * A sentence, the plan that the backend reads from it, and the reminder that it becomes once the user has confirmed it.
 * `isLeft`: he has begun anew before it was stored.
 */
export function useTextPlan(onSaved: (remindTime: string, isLeft: boolean) => void) {
  const state = reactive(start())
  let attempts = remindAttempts()
  /** in one of which the plan's medicine may lie */
  let chests: readonly MedicineChest[] = []
  /** rises with each beginning: an answer that comes later belongs to nobody */
  let visit = 0

  function reset(): void {
    visit++
    Object.assign(state, start())
    attempts = remindAttempts()
  }

  function enterText(): void {
    state.page = 'text'
    addRecord('一句话')
  }

  async function send(): Promise<void> {
    if (state.isLoading) return
    const content = state.exampleText.trim()
    if (!content) return ToastSuccess('请输入内容')
    const own = visit
    state.isLoading = true
    state.isTooLittle = false
    const answer = await $post('/remind/addTextRemind', { content }).then(({ data }) => data, refusalOf)
    if (own !== visit) return
    state.isLoading = false
    // Without an answer the sentence is not to blame, and the user knows what is.
    if (!answer) return
    const plan = isSuccess(answer) ? answer.data : undefined
    state.hasAiTag = true
    if (!isWholePlan(plan)) return void (state.isTooLittle = true)
    state.read = { plan, sentence: content, day: dayOf(serverTime(now())) }
    state.page = 'confirm'
    if (plan.medicineChestId)
      chests = (await $read('/medicine/getMedicineChestList', {}, { skipBizToast: true })) ?? chests
  }

  const med = computed(
    () => state.read && onPhoneDays(state.read.plan, state.read.sentence, state.read.day, today.value),
  )

  async function saveRemind(): Promise<void> {
    if (state.isSaving || !med.value) return
    const own = visit
    const isLeft = () => own !== visit
    state.isSaving = true
    await save(med.value, isLeft).finally(() => {
      if (!isLeft()) state.isSaving = false
    })
  }

  async function save(plan: TextRemindPlan, isLeft: () => boolean): Promise<void> {
    const { create, removeOutdated } = attempts
    const permission = await askNotificationPermission()
    if (permission === 'denied') return void (state.tipVisible = true)

    const toStored = (times: string) => tzAdapterState.storedTakeTimeString(times, plan.takeUserInfo.id)
    const path = plan.medicineId ? '/remind/addRemindMedicine' : '/remind/addRemind'
    const creation = await create(path, toPlanBody(plan, today.value, toStored), false)
    if (creation.outcome !== 'created') return ToastError(failureText(creation), 3000)

    const { remind } = creation
    announceRemind(
      remind,
      chests.find(({ id }) => sameId(id, plan.medicineChestId)),
    )
    ToastSuccess('新增成功')
    onSaved(remind.remindTime, isLeft())
    const isAlone = await removeOutdated()
    for (const notice of [permission === 'unanswered' && unsurePermission, !isAlone && twice]) {
      if (notice) await $modalOverlay.alert(notice, '请留意')
    }
  }

  return { ...toRefs(state), med, reset, enterText, send, saveRemind }
}
