import type { Ref } from 'vue'
import { localStore } from '@/shell/storage.ts'
import type { LocalRecords, NoteDraft } from '@/shell/storage.ts'
import { photoKeys } from './noteEditor.ts'
import type { NoteEditor } from './noteEditor.ts'

type DraftKey = Extract<keyof LocalRecords, `noteDraft${string}`>

/** What earlier versions wrote into each draft. */
const types: Partial<Record<DraftKey, string>> = { noteDraftRemindMeds: 'remindMeds', noteDraftRemindDetail: 'remindDetails' }

/**
 * Keeps what was written when a note editor closes without a save, for the next time.
 *
 *   const editor = useTemplateRef<NoteEditor>('editor')
 *   const draft = useNoteDraft('noteDraftRandomNote', editor)
 *   // keep it on the editor's blur event and whenever the open flag turns off; not while an existing record is edited
 */
export function useNoteDraft(key: DraftKey, editor: Readonly<Ref<NoteEditor | null | undefined>>) {
  return {
    /** Stores the draft; when the editor is empty, the one before it stays. */
    keep(): void {
      if (!editor.value) return
      const { content, selectTime, imgList } = editor.value
      const recordPhoto = photoKeys(imgList)
      const isNothing = !content || (key === 'noteDraftRecord' && content === '<p>@</p>')
      if (isNothing && !recordPhoto) return
      localStore.writeJson(key, { type: types[key] ?? key, content, selectTime, recordPhoto })
    },

    /** The editor's properties for going on with the draft; undefined when there is none. */
    read(): { caseContent: string; recordTime: string; recordImg: string } | undefined {
      const draft: Partial<NoteDraft> | undefined = localStore.readJson(key)
      if (!draft?.content && !draft?.recordPhoto) return undefined
      const { content = '', selectTime = '', recordPhoto = '' } = draft
      return { caseContent: content, recordTime: selectTime, recordImg: recordPhoto }
    },

    /** Empties the editor and forgets the draft: the note was saved, or is not wanted. */
    clear(): void {
      localStore.remove(key)
      if (!editor.value) return
      editor.value.content = ''
      editor.value.imgList = []
    },
  }
}
