import { escapeHtml, firstOf } from '@/domain/text.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import type { NoteTask } from './openNote.ts'

/** What is stored of a record. */
interface Stored {
  html: string
  photo?: string | null
}

const textOf = ({ html }: Stored) => html.replace(/<[^>]*>|&nbsp;|\s/g, '')
const isSame = (a: Stored, b: Stored) => textOf(a) === textOf(b) && (a.photo || '') === (b.photo || '')

/**
 * A record in which several people may write: where somebody else has changed it since it was opened, its user reads
 * that, and decides, before his own words take its place. `read` gives what is stored by now, if that can be read.
 */
export function withoutLoss(
  opened: Stored,
  read: () => Promise<Stored | undefined>,
  save: NoteTask['save'],
): NoteTask['save'] {
  let known = opened
  return async (note) => {
    const stored = await read().catch(() => undefined)
    const isNews = stored && !isSame(stored, known) && !isSame(stored, { html: note.note, photo: note.photo })
    if (isNews) {
      known = stored
      if (!(await wantsOwn(stored))) return undefined
    }
    return save(note)
  }
}

const longest = 200
function wantsOwn({ html, photo }: Stored): Promise<boolean> {
  const text = html
    .replace(/<[^>]*>/g, ' ')
    .replaceAll('&nbsp;', ' ')
    .trim()
  const written = text.length > longest ? `${firstOf(text, longest)}…` : text || (photo ? '只有图片' : '没有内容')
  return $modalOverlay.confirm({
    title: '这条记录刚被修改过',
    message: `现在的内容是：<br>「${escapeHtml(written)}」<br>要换成你写的吗？`,
    confirmButtonText: '换成我写的',
    cancelButtonText: '先不保存',
  })
}
