import { computed, ref, shallowRef } from 'vue'
import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import type { User } from '@/contract/user.ts'
import { birthdayOfAge } from '@/domain/age.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { getCurrentUserT } from '@/shell/user/loginState.ts'
import { minute, now } from '@/shell/time/now.ts'
import { saveUser } from '@/shell/user/saveUser.ts'
import type { FormChanges } from '@/shell/popups/backQuestion.ts'
import { sessionFlags } from '@/shell/state/storage.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import type { SavedMember } from '@/widgets/member/saveMember.ts'
import type { Photo } from '@/widgets/storage/storePhoto.ts'
import type { MemberForm } from '@/widgets/member/useMemberForm.ts'
import { ageGroup, offeredMembers } from '@/domain/members.ts'
import type { Member } from '@/domain/members.ts'
import type { RemindForm } from '../form/remindForm.ts'
import type { CasesEditor } from './useCases.ts'
import type { RemindWaysEditor } from './useRemindWays.ts'

/** Who takes the medicine: the members to choose from, their ages, and the sheet that adds one. */
export function useTakeUsers(
  form: RemindForm,
  { ways, cases, changes }: { ways: RemindWaysEditor; cases: CasesEditor; changes: FormChanges },
) {
  const userInfo = shallowRef<User>()
  const takeUserList = shallowRef<TakeUser[]>([])
  const userListData = computed(() => offeredMembers(takeUserList.value, userInfo.value?.birthday, minute.value))
  const selectUserInfo = computed(() => userListData.value.find(({ id }) => sameId(id, form.reminderData.takeUser)))
  const ageName = computed(() => ageGroup(selectUserInfo.value?.age))

  const getCurrentUser = async () => (userInfo.value = (await getCurrentUserT()) ?? userInfo.value)

  async function getTakeUserList() {
    takeUserList.value = (await $read('/remind/takeUserList')) ?? takeUserList.value
  }

  function setTakeUser(member: Pick<Partial<TakeUser>, 'isOneself'> & { id: Id; nickName: string }) {
    form.reminderData.takeUser = member.id
    form.takeUserName = member.nickName
    form.isOneselfRelation = isYes(member.isOneself)
    // Nobody else's reminders go into this phone: what was chosen for the user himself could not be dropped any more.
    if (!form.isOneselfRelation && (form.checkVal.includes('1') || form.checkVal.includes('2'))) ways.changeCheckVal()
  }

  /**
   * Another person is chosen: the case was that of the person before, and the ways follow, also back to the user's own
   * phone.
   */
  function chooseUser(member: TakeUser) {
    cases.clearCase()
    setTakeUser(member)
    ways.changeCheckVal()
  }

  let wantedId: Id | undefined

  /** Reads the members and chooses the one with that id; without an id the user himself. */
  async function reTakeUserList(id?: Id) {
    wantedId = id
    await getTakeUserList()
    const member = takeUserList.value.find((each) => (id ? sameId(each.id, id) : isYes(each.isOneself)))
    if (member) changes.fillIn(() => setTakeUser(member))
  }

  /** The members could not be read before: whoever opens their list tries again. */
  async function retryTakeUserList() {
    if (!takeUserList.value.length) await reTakeUserList(wantedId)
  }

  /** Reads the members again. The chosen one stays, unless he is not among them any more. */
  async function refreshTakeUserList() {
    await getTakeUserList()
    const { takeUser } = form.reminderData
    if (takeUserList.value.some(({ id }) => sameId(id, takeUser))) return
    if (takeUser) cases.clearCase()
    await reTakeUserList(takeUser ? undefined : wantedId)
  }

  /** The member whose age is being entered. */
  const currentAgeData = shallowRef<Member>()

  function selectIdentBirty(member: Member | undefined) {
    if (member && member.age === undefined) currentAgeData.value = member
  }

  /** An age counts once the backend has it. Resolves to whether it does. */
  async function confirmAge(age: number): Promise<boolean> {
    const member = currentAgeData.value
    currentAgeData.value = undefined
    if (!member) return false
    const birthday = birthdayOfAge(age, now())
    const reply = await (isYes(member.isOneself) ? saveOwnBirthday(birthday) : saveBirthday(member, birthday))
    if (isSuccess(reply)) return true
    if (reply) ToastError(reply.msg)
    return false
  }

  async function saveOwnBirthday(birthday: string) {
    const reply = await saveUser({ birthday })
    if (isSuccess(reply) && userInfo.value) userInfo.value = { ...userInfo.value, birthday }
    return reply
  }

  async function saveBirthday({ id, userCategory, nickName }: Member, birthday: string) {
    const response = await $post('/remind/updateTakeUser', { id, userCategory, nickName, birthday }).catch(
      () => undefined,
    )
    if (isSuccess(response?.data)) {
      takeUserList.value = takeUserList.value.map((member) =>
        sameId(member.id, id) ? { ...member, birthday } : member,
      )
    }
    return response?.data
  }

  /** The member sheet, and what a new member begins with. */
  const addPersonnelFlag = ref(false)
  const personnelData = shallowRef<MemberForm>({})

  function addPersonne() {
    const isForChild = sessionFlags.get('selfRemindGuideAudience') === 'child'
    personnelData.value = { id: '', nickName: '', avatar: isForChild ? 'nanhai.png' : '', userCategory: 1 }
    addPersonnelFlag.value = true
  }

  /** The reminder is for the new member, also while the list can't be read. */
  async function okAddTakeUser({ id, nickName = '' }: SavedMember) {
    addPersonnelFlag.value = false
    memberHeadList.value = []
    cases.clearCase()
    setTakeUser({ id, nickName, isOneself: '0' })
    await reTakeUserList(id)
  }

  /** avatars that were uploaded for the member sheet */
  const memberHeadList = ref<Photo[]>([])

  return {
    takeUserList,
    userListData,
    selectUserInfo,
    ageName,
    getCurrentUser,
    reTakeUserList,
    retryTakeUserList,
    refreshTakeUserList,
    setTakeUser,
    chooseUser,
    currentAgeData,
    selectIdentBirty,
    confirmAge,
    addPersonnelFlag,
    personnelData,
    addPersonne,
    okAddTakeUser,
    memberHeadList,
  }
}
export type TakeUsersEditor = ReturnType<typeof useTakeUsers>
