import { isSuccess } from '@/contract/core.ts'
import { $post } from '../backend/http.ts'
import { keepLogin } from '../user/loginState.ts'
import { $routPush, $routReplace } from '../navigation/router.ts'
import { jumpNucleicAcids } from '../phone/shellCalls.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { ToastError } from '../toast/toast.ts'
import { addRecord } from '../backend/usage.ts'

/** "isNewUser": from the welcome guide; "noNavigater": the screen that is shown stays. */
export type VisitorMode = '' | 'isNewUser' | 'noNavigater'

/**
 * Opens a visitor account and, unless told to stay, the `target` screen. Resolves false, having said why, when there
 * is none; and at once, in silence, while another visitor login is under way.
 */
export async function visitorLogin(mode: VisitorMode = '', recordName = '', target = '/remindMeds'): Promise<boolean> {
  if (sessionFlags.get('visitorLogin') === 'Y') return false
  sessionFlags.set('visitorLogin', 'Y')
  const before = localStore.known('token')
  try {
    const response = await $post('/user/login', { phone: '', password: '', accountSource: 3 })
    // Somebody may have logged in while the answer was on its way.
    const present = localStore.known('token')
    if (present && present !== before) return true
    // Where nobody was registered, the new account takes the place of an expired one.
    if (!keepLogin(response, { isVisitor: true, isSamePerson: !localStore.known('loginUser') })) {
      // A success without a token has a message of success.
      ToastError((!isSuccess(response.data) && response.data.msg) || '未登录')
      return false
    }
  } catch {
    ToastError('未登录')
    return false
  } finally {
    sessionFlags.remove('visitorLogin')
  }

  if (mode !== 'noNavigater') {
    if (recordName) addRecord(recordName)
    if (mode === 'isNewUser') {
      localStore.set('isGuide', 'true')
      localStore.set('isViewSelect', 'true')
      localStore.set('screenType', '1,1,1')
    }
    await open(target)
  }
  jumpNucleicAcids()
  return true
}

async function open(target: string): Promise<void> {
  // Back from the family members leads to the home tab.
  const beneath = target === '/memberFamily' ? '/remindMeds' : target
  await $routReplace(beneath).catch((error: unknown) => console.error('navigation failed', beneath, error))
  if (beneath !== target) await $routPush(target)
}
