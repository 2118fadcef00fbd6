import { createApp, h, reactive, shallowReactive } from 'vue'
import type { Component } from 'vue'
import type { NoteForm } from '@/contract/case.ts'
import type { Reply } from '@/contract/core.ts'
import { screenTheme } from '@/shell/popups/modalOverlay.ts'
import { lazySheet } from '@/shell/popups/lazySheet.ts'
import PopBox from '@/shell/popups/PopBox.vue'
import { router } from '@/shell/navigation/router.ts'
import { onOtherPerson } from '@/shell/state/enterAccount.ts'
import { forgetDraft, readDraft } from './noteDraft.ts'
import type { DraftKey } from './noteDraft.ts'
import type { CaseNoteProps, FreeNoteProps, NoteStart } from './noteEditor.ts'

/** A note to be written or changed. */
export interface NoteTask {
  draft: DraftKey
  /** what is changed; left out: a new note */
  record?: NoteStart
  /** what the editor of its kind is given; it may still be filled while the editor stands */
  free?: FreeNoteProps
  linked?: CaseNoteProps
  /** undefined: the user knows already why it failed */
  save: (note: NoteForm) => Promise<Reply<unknown> | undefined>
  /** what the user reads once it is stored */
  told?: string
}

/** One opening of the editor, until its note is stored or left. */
interface Opening {
  key: number
  task: NoteTask
  start: NoteStart
  /** the question about the draft comes first; a note that is still being stored may be out of sight */
  state: 'asks' | 'shown' | 'hidden'
  theme: object
  closed: Promise<NoteForm | undefined>
  close: (saved?: NoteForm) => void
}

const NoteSession = lazySheet(() => import('./NoteSession.vue')) as Component
const openings = shallowReactive<Opening[]>([])
let count = 0

/** The editor lies over the whole application, so that no screen has to place it. */
function mount(): void {
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp({
    render: () => openings.flatMap((opening) => [askAboutDraft(opening), showEditor(opening)]),
  })
  app.config.idPrefix = 'note'
  app.mount(place)
  router.afterEach(({ path }, from) => {
    if (path !== from.path) openings.find(({ state }) => state === 'asks')?.close()
  })
  // One that waits for the login is not for somebody else's eyes.
  onOtherPerson(() => [...openings].forEach(({ close }) => close()))
}

function showEditor(opening: Opening) {
  const { key, task, start, state, theme, close } = opening
  if (state === 'asks') return undefined
  const setVisible = (isVisible: boolean) => (opening.state = isVisible ? 'shown' : 'hidden')
  return h(NoteSession, {
    key,
    ...theme,
    task,
    start,
    visible: state === 'shown',
    'onUpdate:visible': setVisible,
    onClose: close,
  })
}

function askAboutDraft(opening: Opening) {
  const answer = (start: NoteStart | undefined) => {
    if (!start) forgetDraft(opening.task.draft)
    opening.start = start ?? {}
    opening.state = 'shown'
  }
  const listeners = {
    onConfirm: () => answer(opening.start),
    onCancel: () => answer(undefined),
    // Back answers nothing: the draft stays, and no editor opens.
    onClose: () => opening.close(),
  }
  const texts = { cancelText: '不需要', confirmText: '继续', backAs: 'close' as const }
  return h(
    PopBox,
    { key: `draft ${opening.key}`, ...opening.theme, ...texts, ...listeners, open: opening.state === 'asks' },
    () => [h('h2', '提示'), h('p', '上次内容未提交，是否继续操作')],
  )
}

/** Resolves to the note once it is stored, or to undefined when the user leaves it. */
export function openNote(task: NoteTask): Promise<NoteForm | undefined> {
  if (!count) mount()
  const isSame = ({ task: { draft, record } }: Opening) => draft === task.draft && !record && !task.record
  // It was closed while it was being stored: a second one would be stored twice.
  const stored = openings.find((opening) => opening.state === 'hidden' && isSame(opening))
  if (stored) {
    stored.state = 'shown'
    return stored.closed
  }
  if (openings.some(({ state }) => state !== 'hidden')) return Promise.resolve(undefined)

  const draft = task.record ? undefined : readDraft(task.draft)
  let settle: (saved?: NoteForm) => void = () => {}
  const closed = new Promise<NoteForm | undefined>((resolve) => (settle = resolve))
  const opening: Opening = reactive({
    key: ++count,
    task,
    start: task.record ?? draft ?? {},
    state: draft ? 'asks' : 'shown',
    theme: screenTheme(),
    closed,
    close(saved?: NoteForm) {
      openings.splice(openings.indexOf(opening), 1)
      settle(saved)
    },
  })
  openings.push(opening)
  return closed
}
