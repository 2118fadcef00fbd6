import { computed, ref, shallowRef } from 'vue'
import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import type { User } from '@/contract/user.ts'
import { $get, $post } from '@/shell/http.ts'
import { sessionFlags } from '@/shell/storage.ts'
import { ToastError } from '@/shell/toast.ts'
import { ageGroup, birthdayOf, offeredMembers } from '../form/members.ts'
import type { Member } from '../form/members.ts'
import type { Photo, RemindForm } from '../form/remindForm.ts'
import type { RemindWaysEditor } from './useRemindWays.ts'

/** Who takes the medicine: the members to choose from, their ages, and the sheet that adds one. */
export function useTakeUsers(form: RemindForm, ways: RemindWaysEditor) {
  const userInfo = shallowRef<User>()
  const takeUserList = shallowRef<TakeUser[]>([])
  const userListData = computed(() => offeredMembers(takeUserList.value, userInfo.value?.birthday, form.today))
  const selectUserInfo = computed(() => userListData.value.find(({ id }) => sameId(id, form.reminderData.takeUser)))
  const ageName = computed(() => ageGroup(selectUserInfo.value?.age))

  async function getCurrentUser() {
    const reply = await $get('/remind/getCurrentUserT').catch(() => undefined)
    if (isSuccess(reply)) userInfo.value = reply.data
  }

  async function getTakeUserList() {
    const reply = await $get('/remind/takeUserList').catch(() => undefined)
    if (isSuccess(reply)) takeUserList.value = reply.data
  }

  function setTakeUser(member: TakeUser) {
    form.reminderData.takeUser = member.id
    form.takeUserName = member.nickName
    form.isOneselfRelation = isYes(member.isOneself)
    // Nobody else's reminders go into this phone: what was chosen for the user himself could not be dropped any more.
    if (!form.isOneselfRelation && (form.checkVal.includes('1') || form.checkVal.includes('2'))) ways.changeCheckVal()
  }

  /** The user has chosen from the menu: the ways follow, also back to his own phone. */
  function chooseUser(member: TakeUser) {
    setTakeUser(member)
    ways.changeCheckVal()
  }

  /** Reads the members and chooses the one with that id, else the user himself. */
  async function reTakeUserList(id?: Id) {
    await getTakeUserList()
    const wanted = takeUserList.value.find((member) => sameId(member.id, id))
    const member = wanted ?? takeUserList.value.find(({ isOneself }) => isYes(isOneself))
    if (member) setTakeUser(member)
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
    const birthday = birthdayOf(age, form.today)
    const reply = await (isYes(member.isOneself) ? saveOwnBirthday(birthday) : saveBirthday(member, birthday))
    if (isSuccess(reply)) return true
    if (reply) ToastError(reply.msg)
    return false
  }

  async function saveOwnBirthday(birthday: string) {
    const user = userInfo.value
    if (!user) return undefined
    const { id, userName = '', userSculpture = '' } = user
    const response = await $post('/remind/modifyUserSculpture', { id, userName, userSculpture, birthday }).catch(() => undefined)
    if (isSuccess(response?.data)) userInfo.value = { ...user, birthday }
    return response?.data
  }

  async function saveBirthday({ id, userCategory, nickName }: Member, birthday: string) {
    const response = await $post('/remind/updateTakeUser', { id, userCategory, nickName, birthday }).catch(() => undefined)
    if (isSuccess(response?.data)) {
      takeUserList.value = takeUserList.value.map((member) => (sameId(member.id, id) ? { ...member, birthday } : member))
    }
    return response?.data
  }

  const addPersonnelFlag = ref(false)
  const emptyMember = { nickName: '', avatar: '', id: '' as const, userCategory: 1 as const }
  const personnelData = ref<{ nickName: string; avatar: string; id: ''; userCategory: 1 }>({ ...emptyMember })

  function addPersonne() {
    const isForChild = sessionFlags.get('selfRemindGuideStep') === 'childAdd'
    personnelData.value = { ...emptyMember, avatar: isForChild ? 'nanhai.png' : '' }
    addPersonnelFlag.value = true
  }

  /** Avatars that were uploaded for the member sheet; it comes back when its photo is done. */
  const memberHeadList = ref<Photo[]>([])
  function onAvatar(avatar?: Photo) {
    if (avatar) memberHeadList.value.push(avatar)
    addPersonnelFlag.value = true
  }

  return {
    userInfo,
    takeUserList,
    userListData,
    selectUserInfo,
    ageName,
    getCurrentUser,
    getTakeUserList,
    reTakeUserList,
    setTakeUser,
    chooseUser,
    currentAgeData,
    selectIdentBirty,
    confirmAge,
    addPersonnelFlag,
    personnelData,
    addPersonne,
    memberHeadList,
    onAvatar,
  }
}
export type TakeUsersEditor = ReturnType<typeof useTakeUsers>
