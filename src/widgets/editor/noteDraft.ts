import { localStore } from '@/shell/state/storage.ts'
import type { LocalRecords, NoteDraft } from '@/shell/state/storage.ts'
import { photoKeys } from './noteEditor.ts'
import type { NoteEditor, NoteStart } from './noteEditor.ts'

/** What was written when a note editor closed without a save, for the next time: one draft for each kind of place. */
export type DraftKey = Extract<keyof LocalRecords, `noteDraft${string}`>

/** What earlier versions wrote into each draft. */
const types: Partial<Record<DraftKey, string>> = {
  noteDraftRemindMeds: 'remindMeds',
  noteDraftRemindDetail: 'remindDetails',
}

/** When the editor is empty, the draft before it stays. */
export function keepDraft(key: DraftKey, { content, selectTime, imgList }: NoteEditor): void {
  const recordPhoto = photoKeys(imgList)
  const isNothing = !content || (key === 'noteDraftRecord' && content === '<p>@</p>')
  if (isNothing && !recordPhoto) return
  localStore.writeJson(key, { type: types[key] ?? key, content, selectTime, recordPhoto })
}

export function readDraft(key: DraftKey): NoteStart | undefined {
  const draft: Partial<NoteDraft> | undefined = localStore.readJson(key)
  if (!draft?.content && !draft?.recordPhoto) return undefined
  return { caseContent: draft.content, recordTime: draft.selectTime, recordImg: draft.recordPhoto }
}

export const forgetDraft = (key: DraftKey): void => localStore.remove(key)
