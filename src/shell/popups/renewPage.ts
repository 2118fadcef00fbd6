import { $modalOverlay } from './modalOverlay.ts'
import { router } from '../navigation/router.ts'
import { sessionFlags } from '../state/storage.ts'
import { ToastError } from '../toast/toast.ts'
import { holdsTypedInput, isSheetFilled } from '../navigation/typedInput.ts'

/** Once the page was loaded anew, doing so again helps no further for a while. */
const pause = 60_000

/**
 * A piece of the app could not be loaded. Where the server answers all the same, only a page loaded anew can help: a newer
 * app was published and the file is gone, or the web view remembers that something failed. That happens at `path` or
 * where the page is, after a question if the user has typed something. Where there is no answer, `message` tells him.
 */
export async function renewPage(error: unknown, message: string, path?: string): Promise<void> {
  const isRenewed = Date.now() - Number(sessionFlags.get('pageRenewed')) < pause
  if (isRenewed || !(await isAnswered(error))) return ToastError(message)
  if ((holdsTypedInput.value || isSheetFilled()) && !(await mayLoseInput())) return
  sessionFlags.set('pageRenewed', String(Date.now()))
  if (path) router.options.history.push(path)
  location.reload()
}

/** While the app is being developed, its server renews the page by itself. */
async function isAnswered(error: unknown): Promise<boolean> {
  if (!import.meta.env.PROD) return false
  // Not every web view names the file.
  const file = /https?:\S+/.exec(String(error))?.[0] ?? location.pathname
  const answer = fetch(file, { cache: 'no-store' }).then(() => true)
  const silence = new Promise<false>((resolve) => window.setTimeout(resolve, 5000, false))
  return Promise.race([answer, silence]).catch(() => false)
}

function mayLoseInput(): Promise<boolean> {
  return $modalOverlay.confirm({
    title: '应用有更新',
    message: '刷新后才能继续打开，没有保存的内容会丢失',
    confirmButtonText: '刷新',
    cancelButtonText: '先不刷新',
  })
}
