import { computed, reactive, ref, shallowRef } from 'vue'
import type { LocationQuery } from 'vue-router'
import type { Case } from '@/contract/case.ts'
import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { getNowTime } from '@/domain/dates.ts'
import { secondNumber } from '@/domain/days.ts'
import { logCase } from '@/shell/records/activityLog.ts'
import { $create } from '@/shell/backend/createOnce.ts'
import { $read } from '@/shell/backend/http.ts'
import { loginHolds } from '@/shell/backend/loginHolds.ts'
import { now } from '@/shell/time/now.ts'
import { $routReplace } from '@/shell/navigation/router.ts'
import { useShown } from '@/shell/screen/whileShown.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { tellTour } from '@/shell/tour/link.ts'
import type { CaseTemplate } from '@/widgets/case/caseTemplates.ts'
import type { SavedMember } from '@/widgets/member/saveMember.ts'
import { templateName, templatesWithKinds } from './caseForm.ts'
import { useCaseNames } from './useCaseNames.ts'

const text = (value: LocationQuery[string] | undefined) => String([value].flat()[0] ?? '')

/** A case that is being made, perhaps on the way from a form that needs one: then the way leads back there. */
export function useNewCase(query: LocationQuery, onStored: () => void) {
  const takeUserId = text(query.takeUserId)
  /** for whom the screen was opened */
  const wantedId = takeUserId || text(query.takeUser)
  const form = reactive({ caseName: text(query.caseName), caseTime: getNowTime(now()) })
  const names = useCaseNames()

  const templates = shallowRef(templatesWithKinds([]))
  void $read('/case/caseModelList').then((models) => models && (templates.value = templatesWithKinds(models)))
  const templateId = ref('')
  const template = computed(() => templates.value.find(({ id }) => id === templateId.value))
  /** kinds that the user has taken out of the chosen template */
  const unticked = ref<string[]>([])
  const kinds = computed(() => template.value?.flagTemplates.filter((kind) => !unticked.value.includes(kind)) ?? [])
  /** the name that a template gave last: the next one may replace it */
  let givenName = ''

  function selectCaseTemplate(chosen: CaseTemplate) {
    unticked.value = []
    templateId.value = chosen.id === templateId.value ? '' : chosen.id
    if (!templateId.value || (form.caseName.trim() && form.caseName !== givenName)) return
    form.caseName = givenName = templateName(chosen, form.caseTime)
  }

  const handleIndicatorSelect = (kind: string): void =>
    void (unticked.value = unticked.value.includes(kind)
      ? unticked.value.filter((other) => other !== kind)
      : [...unticked.value, kind])

  const members = shallowRef<TakeUser[]>([])
  const subject = shallowRef<TakeUser>()

  /** Reads the members. Who is chosen stays; at first it is the one for whom the screen was opened, else the user himself. */
  async function takeUserList(wanted: Id = subject.value?.id ?? wantedId) {
    const list = await $read('/remind/takeUserList')
    if (!list) return
    members.value = list
      .filter((member) => member.userCategory || isYes(member.isOneself) || sameId(member.id, wantedId))
      .map((member) => (isYes(member.isOneself) ? { ...member, nickName: '本人' } : member))
    subject.value =
      members.value.find((member) => (wanted ? sameId(member.id, wanted) : isYes(member.isOneself))) ?? subject.value
  }
  void takeUserList()

  const itemClick = (member: TakeUser): void => void (subject.value = member)
  const okAddTakeUser = ({ id }: SavedMember): Promise<void> => takeUserList(id)

  const isSaving = ref(false)
  const isShown = useShown()
  /** When the page that follows can't be loaded, another tap tries that again, and makes no second case. */
  let stored: Case | undefined

  async function addCase() {
    if (isSaving.value) return
    if (!form.caseName.trim()) return ToastError('名称不能为空')
    isSaving.value = true
    stored ??= await save()
    // The router tells of a screen that can't be loaded.
    if (stored && isShown()) await goOn(stored).catch(() => {})
    isSaving.value = false
  }

  async function save(): Promise<Case | undefined> {
    // A case without its person would stay without him.
    if (!members.value.length) await takeUserList()
    if (!members.value.length && !(await loginHolds({ isAction: true }))) return undefined
    if (!subject.value) return void ToastError(members.value.length ? '请选择记录对象' : '成员没有加载出来，请重试')
    const { id: caseUser, nickName } = subject.value
    if (!names.isFree(form.caseName, { caseUser, nickName })) return undefined
    const created = await addCaseObj({ ...form, caseUser, nickName })
    if (!created) return undefined
    onStored()
    logCase(created.id, 'created', { text: created.caseName, caseUser: created.nickName })
    tellScreens('cases')
    ToastSuccess('诊籍创建成功')
    tellTour('case', created)
    return created
  }

  async function addCaseObj(
    wanted: Pick<Case, 'caseName' | 'caseTime' | 'caseUser' | 'nickName'>,
  ): Promise<Case | undefined> {
    const tagList = kinds.value.map((type) => ({ type }))
    const flagModel = template.value && { id: template.value.modelId, tagList }
    const body = { ...wanted, addMedicineList: [] as [], caseRecordList: [], ...(flagModel && { flagModel }) }
    const reply = await $create('/case/addCase', body, async () =>
      (await $read('/case/caseList', { type: 1 }))?.filter(
        (other) =>
          other.caseName === wanted.caseName &&
          sameId(other.caseUser, wanted.caseUser) &&
          secondNumber(other.caseTime) === secondNumber(wanted.caseTime),
      ),
    )
    if (reply && !isSuccess(reply)) ToastError(reply.msg)
    return isSuccess(reply) ? reply.data : undefined
  }

  /** This screen gives its place to the next one: Back from there never leads to an empty form. */
  function goOn({ id }: Case): Promise<void> {
    if (!takeUserId) return $routReplace({ path: '/medicalRecordDetails', query: { id } })
    if (text(query.fromroute) !== 'addRecheck') return $routReplace({ path: '/addReminder', query: { caseId: id } })
    const { reRouter, recheckId } = query
    return $routReplace({
      path: '/addRecheck',
      query: { fromroute: reRouter, caseId: id, ...(recheckId && { id: recheckId }) },
    })
  }

  return reactive({
    form,
    templates,
    template,
    kinds,
    selectCaseTemplate,
    handleIndicatorSelect,
    members,
    subject,
    takeUserList,
    itemClick,
    okAddTakeUser,
    isSaving,
    addCase,
  })
}
