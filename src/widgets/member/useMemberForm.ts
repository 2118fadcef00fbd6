import { computed, ref, watch } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { ageOf, birthdayOfAge } from '@/domain/age.ts'
import { isLinked as hasAccount } from '@/domain/linkedAccount.ts'
import { now } from '@/shell/time/now.ts'
import { askToDiscard } from '@/shell/popups/askToDiscard.ts'
import { avatarAddress } from '@/shell/pictures/pictures.ts'
import { tellTour } from '@/shell/tour/link.ts'
import { phoneNumber } from '@/shell/toast/validation.ts'
import { saveMember } from './saveMember.ts'
import type { SavedMember } from './saveMember.ts'

/** A member as a screen gives it to be edited; a new one has an empty `id`. */
export type MemberForm = Partial<Omit<TakeUser, 'id'>> & { id?: Id }

export interface UploadedAvatar {
  /** address to show it by */
  image: string
  /** its storage key */
  pictureID: string
}

interface Given {
  isOpen: boolean
  formData: MemberForm
  /** account that is linked already */
  userId: Id
  imgList: readonly UploadedAvatar[]
}

/** What the member sheet edits: filled at each opening, kept while the user is away for a photo, saved and reported. */
export function useMemberForm(
  given: () => Given,
  hooks: {
    saved: (member: SavedMember) => void
    /** the answer came when the sheet was already open for somebody else, or anew */
    savedLate: (member: SavedMember) => void
    closed: () => void
  },
) {
  /** The record as the backend has it. The sheet goes by this copy: screens empty their own while it still closes. */
  const record = ref<MemberForm>({})
  /** What the backend has kept and the screen has not heard of yet. */
  let unreported: SavedMember | undefined

  const kind = ref<1 | 2>(1)
  const avatar = ref('default')
  const nickNameVal = ref('')
  const age = ref('')
  const associatedAccount = ref('')
  const isLinked = ref(false)
  const isAvatarOpen = ref(false)
  const isSaving = ref(false)

  const isOwn = computed(() => isYes(record.value.isOneself))
  const picture = computed(() => {
    const upload = given().imgList.find(({ pictureID }) => pictureID === avatar.value)
    return upload?.image ?? avatarAddress(avatar.value)
  })

  /** Set while the user is away for a photo: how many pictures there were, and for whom it is. */
  let away: { pictures: number; id: Id } | undefined
  /** what the user can change, and what it was when the sheet was filled */
  const content = () => [kind, avatar, nickNameVal, age, associatedAccount].map(({ value }) => value).join('\n')
  let filled = ''

  /** Counts the records that the sheet was filled with, so that a late answer finds its own. */
  let filling = 0

  function fill({ formData, userId }: Given) {
    filling++
    record.value = { ...formData, avatar: formData.avatar || 'default' }
    unreported = undefined
    kind.value = formData.userCategory || 1
    avatar.value = formData.avatar || 'default'
    nickNameVal.value = formData.nickName ?? ''
    age.value = String(ageOf(formData.birthday, now()) ?? '')
    isLinked.value = hasAccount({ userId })
    isAvatarOpen.value = isOwn.value
    settle()
    filled = content()
  }

  function settle() {
    away = undefined
    associatedAccount.value = ''
    isSaving.value = false
  }

  function open() {
    const now = given()
    // The photo may have been for somebody else, and the user has come by another way.
    if (!away || !sameId(away.id, now.formData.id ?? '')) return fill(now)
    if (now.imgList.length > away.pictures) avatar.value = now.imgList.at(-1)!.pictureID
    away = undefined
    isAvatarOpen.value = false
  }
  watch(
    () => given().isOpen,
    (isOpen) => isOpen && open(),
    { immediate: true },
  )

  function leaveForPhoto() {
    const { imgList, formData } = given()
    away = { pictures: imgList.length, id: formData.id ?? '' }
  }

  function birthdayToSend(): string | undefined {
    if (!age.value) return undefined
    const present = now()
    const { birthday } = record.value
    return birthday && ageOf(birthday, present) === Number(age.value)
      ? birthday
      : birthdayOfAge(Number(age.value), present)
  }

  /** Tells the screen, and leaves nothing behind that a second tap could create again. */
  function report(member: SavedMember, isInvited = false) {
    const { formData } = given()
    if (!formData.id) {
      nickNameVal.value = ''
      tellTour('member', { nickName: member.nickName, isInvited })
    }
    settle()
    unreported = undefined
    record.value = { ...formData }
    hooks.saved(member)
  }

  async function save(nickName: string) {
    const { id = '', remark, ...before } = record.value
    const member: SavedMember = {
      avatar: avatar.value,
      userCategory: kind.value,
      id,
      nickName,
      birthday: birthdayToSend(),
      remark: remark || undefined,
    }
    const isChanged =
      nickName !== before.nickName ||
      member.avatar !== before.avatar ||
      (member.birthday ?? '') !== (before.birthday ?? '')

    isSaving.value = true
    const mine = filling
    const account = phoneNumber(associatedAccount.value)
    const { saved, isDone } = await saveMember(member, isChanged, account)
    if (mine !== filling) {
      if (saved && !id) tellTour('member', { nickName, isInvited: isDone && account !== '' })
      return saved && hooks.savedLate(saved)
    }

    isSaving.value = false
    if (saved) {
      unreported = { ...unreported, ...saved }
      record.value = { ...record.value, ...saved }
    }
    if (isDone) report(unreported ?? member, account !== '')
    // Closed meanwhile, and not for a photo: the screen hears of what was kept all the same.
    else if (unreported && !given().isOpen && !away) report(unreported)
  }

  async function close() {
    const isLost = !isSaving.value && !unreported && content() !== filled
    if (isLost && !(await askToDiscard())) return
    isAvatarOpen.value = false
    // The member exists although its account could not be asked.
    if (unreported) return report(unreported)
    settle()
    hooks.closed()
  }

  return {
    record,
    kind,
    avatar,
    picture,
    nickNameVal,
    age,
    associatedAccount,
    isOwn,
    isLinked,
    isAvatarOpen,
    isSaving,
    leaveForPhoto,
    save,
    close,
  }
}
