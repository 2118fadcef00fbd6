import { onBeforeUnmount, onMounted, reactive, ref } from 'vue'
import { getNowTime, getNowTime1 } from '@/domain/dates.ts'
import type { Mention } from '@/domain/mentions.ts'
import { currentPhoneModel } from '@/shell/phone/phoneModel.ts'
import type { Trigger } from './mentionSearch.ts'
import type { NoteStart } from './noteEditor.ts'
import { useNotePhotos } from './useNotePhotos.ts'
import { useNoteText } from './useNoteText.ts'
import { usePolish } from './usePolish.ts'

export interface NoteOptions extends NoteStart {
  triggers: readonly Trigger[]
  search: (char: Trigger, text: string) => Mention[]
  /** the screen keeps its draft now */
  onBlur: () => void
  /** The done button waits for it. */
  save: () => unknown
}

/** A note while it is written: what both editors share. */
export function useNote({ caseContent, recordTime, recordImg, triggers, search, onBlur, save }: NoteOptions) {
  const text = useNoteText({ start: caseContent ?? '', triggers, search, onBlur })
  const photos = useNotePhotos(recordImg ?? '')
  const polish = usePolish(text)

  const now = `${getNowTime1()}:00`
  const selectTime = ref(((caseContent || recordImg) && recordTime) || now)
  function confirmText(time: Date) {
    selectTime.value = getNowTime(time)
    text.setEditable(true)
    text.focusEnd()
  }

  const isScreen = ref(false)
  function handleToggle() {
    isScreen.value = !isScreen.value
    if (currentPhoneModel() === 'IOS') return
    text.focusEnd()
    // A trigger that led to no mention.
    if (['@', '#'].includes(text.text())) text.undo()
  }

  const isSaving = ref(false)
  async function done() {
    if (isSaving.value) return
    isSaving.value = true
    text.blur()
    try {
      await photos.settled()
      await save()
    } finally {
      isSaving.value = false
    }
  }

  // A phone may end the application in the background without a word.
  const onHide = () => document.hidden && onBlur()
  onMounted(() => document.addEventListener('visibilitychange', onHide))
  onBeforeUnmount(() => document.removeEventListener('visibilitychange', onHide))

  return {
    text,
    /** what screens read and write: see `NoteEditor` */
    fields: { content: text.content, imgList: photos.photos, selectTime, isScreen, isSaving },
    /** for the sheet that shows it */
    note: reactive({ triggers, text, photos, polish, selectTime, confirmText, isScreen, handleToggle, isSaving, done }),
  }
}

export type Note = ReturnType<typeof useNote>['note']
