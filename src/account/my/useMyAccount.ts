/*
 * Provides the account shown on the "my" tab and what a tap on it does. `load` reads the number
 * and the details independently of each other, whenever the tab is activated or `bindRefreshTick`
 * changes. Until they arrive, `account` is built from local storage.
 */
import { computed, onActivated, shallowRef, watch } from 'vue'
import type { User } from '@/contract/user.ts'
import { $read } from '@/shell/backend/http.ts'
import { getCurrentUserT, isRegistered } from '@/shell/user/loginState.ts'
import { copyLink } from '@/shell/phone/shellCalls.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { saveUser } from '@/shell/user/saveUser.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { resetChest } from '@/shell/state/tellScreens.ts'

/**
 * Padded so that small draws keep six digits: 42 becomes "000042".
 */
const sixDigits = () => String(Math.floor(Math.random() * 1_000_000)).padStart(6, '0')

/** Who is signed in, read anew each time the tab is shown. */
export function useMyAccount() {
  const store = useAppStore()
  const user = shallowRef<User>()
  const number = shallowRef(localStore.known('accountNumberId') ?? '')

  /** Until the account is read, what is stored of it shows. */
  const account = computed(() => ({
    isVisitor: user.value ? Number(user.value.accountSource) === 3 : !isRegistered(),
    name: user.value?.userName || localStore.known('userName') || user.value?.phone || localStore.known('phone') || '',
    picture: user.value?.userSculpture ?? localStore.known('headImgUrl') ?? '',
    number: number.value,
  }))

  async function getUserDetail(): Promise<void> {
    const read = await getCurrentUserT()
    // A failed read keeps the user already shown.
    if (!read) return
    user.value = read
    // Visitors (`accountSource` 3) stay nameless.
    if (Number(read.accountSource) === 3 || read.userName) return
    // A nameless account gets a name, once.
    const userName = `手机用户 ${sixDigits()}`
    // Shown at once, before the save has finished.
    user.value = { ...read, userName }
    await saveUser({ userName })
  }

  async function getNumber(): Promise<void> {
    // Remembered to notice a change of login during the request: a number that belongs to the
    // former token must be neither shown nor stored.
    const token = localStore.get('token')
    const read = await $read('/remind/getCurrentUser')
    if (!read || localStore.get('token') !== token) return
    number.value = String(read)
    localStore.set('accountNumberId', number.value)
  }

  function load(): void {
    void getNumber()
    void getUserDetail()
  }

  onActivated(() => {
    resetChest()
    load()
  })
  // Reloads while the tab stays open, when `onActivated` doesn't run.
  watch(() => store.bindRefreshTick, load)

  function openAccount(): void {
    if (!account.value.isVisitor) return void $routPush('/accountDetails')
    store.setRegisterData({ isRegister: false, routePath: '', mode: 'entry' })
    store.setBindTouch(true)
  }

  return {
    account,
    load,
    openAccount,
    copyNumber: () => copyLink(number.value, '复制成功'),
  }
}
