import { goBack, router } from '../navigation/router.ts'
import { sessionFlags } from '../state/storage.ts'
import { ToastError } from '../toast/toast.ts'
import { visitorLogin } from '../login/visitorLogin.ts'
import type { Scene } from './scenes.ts'

/** The screen that opens reads the purpose and starts the tour that fits it. */
function keepScene(scene: Scene | undefined): void {
  if (scene) sessionFlags.set('onboardScene', String(scene.id))
  else sessionFlags.remove('onboardScene')
}

/** Enters the application as a visitor, with a purpose or just to look around. Whoever fails stays on the guide. */
export async function enterApp(scene?: Scene): Promise<void> {
  keepScene(scene)
  try {
    const entered = await visitorLogin('isNewUser', scene?.title ?? '引导页先看看', scene?.path ?? '/remindMeds')
    if (!entered) keepScene(undefined)
  } catch {
    keepScene(undefined)
    ToastError('暂时无法进入，请重试')
  }
}

/** The end of a preview: the user is already in the application, and the home screen lies beneath the guide. */
export function leavePreview(scene?: Scene): void {
  if (scene) keepScene(scene)
  if (!scene || scene.path === '/remindMeds') goBack()
  else void router.replace(scene.path)
}
