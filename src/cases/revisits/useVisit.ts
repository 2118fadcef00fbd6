import { computed, reactive, ref, shallowRef } from 'vue'
import type { Id } from '@/contract/core.ts'
import type { Consultation } from '@/contract/consultation.ts'
import { dayOf, secondNumber } from '@/domain/days.ts'
import { getSpecificDate } from '@/domain/dates.ts'
import { isNotThere } from '@/shell/backend/http.ts'
import { minute, now } from '@/shell/time/now.ts'
import { useFormPage } from '@/shell/popups/backQuestion.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { revisitHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { consultationApi } from '@/widgets/revisit/consultationApi.ts'
import { refusalOf, storeVisit, tellRefusal } from './storeVisit.ts'
import { onTime, remindTimeOf, storedLead } from './visitTimes.ts'

/** The re-visit that an editor adds or changes. `visitTime`: when a new one takes place, "YYYY-MM-DD hh:mm:ss". */
export function useVisit(visitTime: string) {
  const form = reactive({ content: '', hospitalName: '', visitTime, lead: onTime, isReminded: true })
  const { back, forget } = useFormPage(
    () => form,
    () => isSaving.value,
  )
  const stored = shallowRef<Consultation>()
  const state = ref<'ready' | 'loading' | 'failed' | 'gone'>('ready')
  const isSaving = ref(false)

  /** Until it is read nothing of it can be changed. */
  async function load(id: Id): Promise<Consultation | undefined> {
    state.value = 'loading'
    let failure = '复诊加载失败'
    const visit = await consultationApi
      .findByConsultationId(id, { saysGone: true })
      .catch((error) => (isNotThere(error) ? null : void (failure = refusalOf(error) ?? failure)))
    if (!visit) {
      state.value = visit === null ? 'gone' : 'failed'
      if (visit !== null) ToastError(failure)
      return undefined
    }
    stored.value = visit
    Object.assign(form, formOf(visit))
    forget()
    state.value = 'ready'
    return visit
  }

  /** Who has planned it is reminded by his own phone: this one changes nothing of that. */
  const isRemindedElsewhere = computed(() => Boolean(stored.value && revisitHolder(stored.value).isElsewhere))

  const remindTime = computed(() => remindTimeOf(form.visitTime, form.lead))
  /** The visit is still to come, its reminder is not. */
  const isTooLate = computed(() => {
    const present = secondNumber(getSpecificDate(minute.value, 'time_1'))
    return form.isReminded && secondNumber(remindTime.value) < present && secondNumber(form.visitTime) > present
  })

  /** True once it is stored; else the user knows why not, and nothing of the form is lost. */
  async function save(caseId: Id): Promise<boolean> {
    if (isSaving.value) return false
    isSaving.value = true
    try {
      return await store(caseId)
    } finally {
      isSaving.value = false
    }
  }

  /** Another member may have moved it meanwhile: what the user has not changed stays as it is stored by now. */
  async function readPresent(opened: Consultation): Promise<boolean> {
    const present = await consultationApi.findByConsultationId(opened.id).catch(tellRefusal)
    if (present === null) ToastError('这次复诊已经不在了，可能已被删除')
    if (!present) return false
    const [before, after] = [formOf(opened), formOf(present)]
    const isUntouched = (name: keyof typeof before) => JSON.stringify(form[name]) === JSON.stringify(before[name])
    for (const name of Object.keys(before) as (keyof typeof before)[])
      if (isUntouched(name)) Object.assign(form, { [name]: after[name] })
    stored.value = present
    return true
  }

  async function store(caseId: Id): Promise<boolean> {
    if (stored.value && !(await readPresent(stored.value))) return false
    const remindWay = isRemindedElsewhere.value ? stored.value!.remindWay : form.isReminded ? '2' : ''
    const record = {
      caseId,
      content: form.content.trim(),
      hospitalName: form.hospitalName.trim(),
      consultationTime: form.visitTime,
      remindWay,
      remindTime: remindTime.value,
      remark: '',
    }
    const isLate = isTooLate.value
    let { saved, calendar } = await storeVisit(record, stored.value)
    if (saved === 'notSaved') {
      if (calendar === 'noPermission') ToastError('暂无日历权限，请前往设置开启权限！')
      if (!(await wantsNoReminder())) return false
      form.isReminded = false
      ;({ saved } = await storeVisit({ ...record, remindWay: '' }, stored.value))
    }
    if (saved !== 'stored') return false
    const done = stored.value ? '修改成功~' : '添加成功~'
    if (isLate && form.isReminded) ToastSuccess(`${done} 提醒时间已过，手机不会再提醒`, 3000)
    else ToastSuccess(done)
    forget()
    return true
  }

  return reactive({ form, stored, state, isSaving, isRemindedElsewhere, isTooLate, load, save, back })
}
export type Visit = ReturnType<typeof useVisit>

const formOf = (visit: Consultation) => ({
  content: visit.content ?? '',
  hospitalName: visit.hospitalName ?? '',
  visitTime: getSpecificDate(visit.consultationTime.replaceAll('.', '-'), 'time_1'),
  lead: storedLead(visit),
  isReminded: (visit.remindWay ?? '').split(';').includes('2'),
})

const wantsNoReminder = () =>
  $modalOverlay.confirm({
    title: '手机日历没有添加提醒',
    message: '仍然保存这次复诊吗？保存后<b>手机不会提醒</b>，请自己记好时间。',
    confirmButtonText: '不提醒，保存',
    cancelButtonText: '先不保存',
  })

/** Today's date with the given step, at this time of day: "YYYY-MM-DD hh:mm:ss". */
export function fromNow(step: (day: string) => string = (day) => day): string {
  const present = getSpecificDate(now(), 'time_1')
  return `${step(dayOf(present))} ${present.slice(11)}`
}
