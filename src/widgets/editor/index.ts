import { defineAsyncComponent } from 'vue'
import EditorPending from './EditorPending.vue'

/**
 * The two note editors, sheets at the lower edge of the screen. Their code loads when one first opens.
 *
 *   <FreeNoteEditor v-if="isOpen" ref="editor" visible :remindList :caseList @okNote="save" @editorBlur="draft.keep" />
 *
 * The screen owns the flag, the mask behind the sheet and the drafts (`useNoteDraft`); through its reference it reads
 * and writes the fields of `NoteEditor`. The listener of `okNote` and `okEdit` returns its promise: the done button is
 * busy until that settles, and can be tapped again when the screen did not close the editor.
 */
const pending = { loadingComponent: EditorPending, errorComponent: EditorPending, delay: 200 }

/** Free notes, with mentions of reminders and cases. */
export const FreeNoteEditor = defineAsyncComponent({ loader: () => import('./FreeNoteEditor.vue'), ...pending })
/** Records of a case, and notes about one reminder. */
export const CaseNoteEditor = defineAsyncComponent({ loader: () => import('./CaseNoteEditor.vue'), ...pending })

export { useNoteDraft } from './noteDraft.ts'
export type { CaseNoteResult, NoteEditor, NotePhoto } from './noteEditor.ts'
