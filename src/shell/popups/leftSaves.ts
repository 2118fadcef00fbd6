import { escapeHtml } from '@/domain/text.ts'
import { readShown } from '../screen/onSeenAgain.ts'
import { localStore } from '../state/storage.ts'
import { toastIfQuiet } from '../toast/toast.ts'
import type { Form } from './backQuestion.ts'
import { $modalOverlay } from './modalOverlay.ts'

/**
 * Whoever has left a form while it was being saved believes that it is stored, and a reminder that is not would never ring:
 * he is told. It is written down first, since the application may end before the answer comes.
 */
const known = () => localStore.readJson('leftSaves') ?? []
const pause = (time: number) => new Promise((resolve) => window.setTimeout(resolve, time))

function forget(titles: readonly string[]): void {
  const left = known()
  for (const title of titles) if (left.includes(title)) left.splice(left.indexOf(title), 1)
  if (left.length) localStore.writeJson('leftSaves', left)
  else localStore.remove('leftSaves')
}

const followed = new Set<Form>()

/** From when the user leaves a form until its answer is there. `isSeen`: he has come back to it, and sees what became of it. */
export async function followSave(form: Form, isSeen: () => boolean): Promise<void> {
  if (followed.has(form)) return
  followed.add(form)
  const title = `${titleOnShow()} ${form.subject?.() ?? ''}`.trim()
  localStore.writeJson('leftSaves', [...known(), title])
  do await pause(500)
  while (form.isSaving?.())
  followed.delete(form)
  // He sees what is stored now where he is, and is not led to its day.
  localStore.remove('remindTime')
  readShown()
  if (!form.isChanged()) toastIfQuiet(`「${title}」已保存`)
  void tellLeftSaves([title], () => form.isChanged() && !isSeen())
}

const askToLook = (names: string) =>
  $modalOverlay.askInPassing({
    title: '请再看一眼',
    message: `${names}可能没有保存。请打开看看，需要时再保存一次。`,
    confirmButtonText: '知道了',
    showCancelButton: false,
    isUnhurried: true,
  })

/** Tells of what may not be stored. Where a word would disturb, it waits, and after a log-out for the same person. */
export async function tellLeftSaves(titles: readonly string[], isMissed = () => true): Promise<void> {
  const names = [...new Set(titles)].map((title) => `「${escapeHtml(title)}」`).join('、')
  while (isMissed() && titles.every((title) => known().includes(title))) {
    // Back was pressed for what had been there before.
    if (localStore.known('token') && (await askToLook(names))) break
    await pause(5000)
  }
  forget(titles)
}

/** What the user knows the form by: the name of its sheet or box, else the heading of its screen. */
function titleOnShow(): string {
  const boxes = [...document.querySelectorAll('[aria-modal="true"]')].filter((box) => box.getClientRects().length)
  return boxes.at(-1)?.getAttribute('aria-label') ?? document.querySelector('.screen h1')?.textContent ?? ''
}
