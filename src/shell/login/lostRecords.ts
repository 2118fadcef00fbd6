import { escapeHtml } from '@/domain/text.ts'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { isOwn, namesOfOthers, silencePhone } from '../phoneEntries/accountEntries.ts'
import { $routPush } from '../navigation/router.ts'
import { isRegistered } from '../user/loginState.ts'

/**
 * A visitor's records are lost with his login. An empty day must not pass for one without medicine; and of what the phone
 * still rings for, only he can say whether he goes by it.
 */
export async function tellLostRecords(): Promise<void> {
  const names = namesOfOthers()
  const lost = '游客登录已过期，之前的记录找不回了。设过的提醒请重新添加'
  if (!names.length) return void (await $modalOverlay.alert(lost))
  const message = `${lost}。<br>这台手机还会按原来的时间提醒：${names.map(escapeHtml).join('、')}`
  const question = {
    message,
    cancelButtonText: '继续提醒',
    confirmButtonText: '不再提醒',
    confirmButtonClass: 'danger',
  } as const
  if (await $modalOverlay.confirm(question)) silencePhone(isOwn)
}

/**
 * The login that the shell had kept came late, and its user has set reminders as a visitor meanwhile. He is the same person:
 * he reads which ones.
 */
export async function removeVisitorEntries(): Promise<void> {
  // The account could not be read: nobody knows yet whose they are.
  if (!isRegistered()) return
  const names = silencePhone(isOwn)
  if (!names.length) return
  const message = `已登录你原来的账号。刚才以游客身份设置的提醒不在这个账号里，<b>不会再响</b>，请重新添加：${names.map(escapeHtml).join('、')}`
  await $modalOverlay.alert(message)
}

/** Nobody knows whose login the shell had kept. His reminders may all be there, in an account of his own. */
export async function offerLogin(): Promise<void> {
  const question = {
    message: '登录已过期。有账号的话，重新登录就能看到原来的提醒',
    confirmButtonText: '去登录',
    cancelButtonText: '以后再说',
  }
  if (await $modalOverlay.confirm(question)) await $routPush('/login')
}
