import { Editor } from '@tiptap/core'
import type { Node as NoteNode } from '@tiptap/pm/model'
import { TextSelection } from '@tiptap/pm/state'
import { computed, onBeforeUnmount, onMounted, ref, shallowRef } from 'vue'
import type { Mention } from '@/domain/mentions.ts'
import { embedded, isSearch, triggerBefore } from './mentionSearch.ts'
import type { OpenTrigger, Trigger } from './mentionSearch.ts'
import { hasText, mentionsOf, noteFormats, readNote, writeNote } from './noteDocument.ts'

export interface NoteTextOptions {
  /** mark-up to start from */
  start: string
  /** the characters that open the list of mentions */
  triggers: readonly Trigger[]
  search: (char: Trigger, text: string) => Mention[]
  onBlur: () => void
}

export const formats = ['bold', 'orderedList', 'bulletList'] as const
export type Format = (typeof formats)[number]

/** How often the tags of the mentions follow the text. */
const tagPause = 100

// The first editor of a run takes three times as long as those after it. It is made as the code arrives: the sheet that
// a tap opens need not wait for it.
new Editor({ element: document.createElement('div'), extensions: noteFormats, injectCSS: false }).destroy()

/** The text of a note in the rich-text editor, with its mentions and the list that offers them. */
export function useNoteText({ start, triggers, search, onBlur }: NoteTextOptions) {
  const place = ref<HTMLElement>()
  let editor: Editor | undefined

  // ---- the text as mark-up ----
  const doc = shallowRef<NoteNode>()
  const unread = shallowRef(start)
  /** Written when it is read: typing does not wait for it. */
  const content = computed({
    get: () => (doc.value ? writeNote(doc.value) : unread.value),
    set: (html) => {
      unread.value = html
      if (editor) fill(html)
    },
  })
  const isEmpty = computed(() => !doc.value || !hasText(doc.value))
  /** nothing at all stands in the text area */
  const isBlank = computed(() => !doc.value || (doc.value.childCount === 1 && doc.value.firstChild!.content.size === 0))

  /** Replaces the text; the user can't undo what he did not do. */
  function fill(html: string) {
    const { state, view } = editor!
    const { content: nodes } = readNote(html, state.schema)
    const change = state.tr.replaceWith(0, state.doc.content.size, nodes).setMeta('addToHistory', false)
    view.dispatch(change.setSelection(TextSelection.atEnd(change.doc)))
    readMentions()
  }

  // ---- mentions and their tags ----
  const mentions = shallowRef<Mention[]>([])
  let tagTimer = 0
  function readMentions(): readonly Mention[] {
    window.clearTimeout(tagTimer)
    tagTimer = 0
    mentions.value = doc.value ? mentionsOf(doc.value) : []
    return mentions.value
  }

  /** Takes out the mention that the tag at this place stands for, and no other of the same record. */
  function removeMention(at: number) {
    const isSame = ({ id, denotationChar }: Mention) => id === tag?.id && denotationChar === tag.denotationChar
    const tag = mentions.value[at]
    const count = mentions.value.slice(0, at).filter(isSame).length
    const found = mentionsOf(editor!.state.doc).filter(isSame)[count]
    if (found) editor!.view.dispatch(editor!.state.tr.delete(found.position, found.position + 1))
    readMentions()
  }

  // ---- the list that "@" and "#" open ----
  const picker = shallowRef<{ char: Trigger; position: number; entries: Mention[] }>()

  /** The trigger before the cursor, and its position in the document. */
  function openTrigger(): (OpenTrigger & { position: number }) | undefined {
    const { $from, empty } = editor!.state.selection
    if (!empty || !$from.parent.isTextblock) return undefined
    const line = $from.parent.textBetween(0, $from.parentOffset, undefined, embedded)
    const trigger = triggerBefore(line, triggers)
    return trigger && { ...trigger, position: $from.start() + trigger.at }
  }

  function followTrigger() {
    const trigger = openTrigger()
    // What an input method shows while it composes is no text yet.
    if (editor!.view.composing && picker.value && !isSearch(trigger?.search ?? ' ')) return
    if (!trigger) picker.value = undefined
    else if (isSearch(trigger.search)) {
      picker.value = { ...trigger, entries: search(trigger.char, trigger.search) }
    } else if (picker.value?.position !== trigger.position) picker.value = undefined
  }

  /** Puts the character at the cursor and offers all that it can mention. */
  function pickMention(char: Trigger) {
    setEditable(true)
    const { state, view } = editor!
    const trigger = openTrigger()
    const { from, to } = state.selection
    // A lone trigger gives way to the one that is wanted now.
    view.dispatch(state.tr.insertText(char, trigger?.search === '' ? trigger.position : from, to).scrollIntoView())
    view.focus()
  }

  /** In the place of the trigger and what was typed after it, else at the cursor. */
  function insertMention({ id, name, denotationChar }: Mention) {
    const { state, view } = editor!
    const { from, to } = state.selection
    const begin = picker.value?.position ?? openTrigger()?.position ?? from
    const mention = state.schema.node('mention', { id, name, denotationChar })
    const change = state.tr.replaceWith(begin, to, [mention, state.schema.text(' ')])
    view.dispatch(change.setSelection(TextSelection.create(change.doc, begin + 2)).scrollIntoView())
    view.focus()
    picker.value = undefined
    readMentions()
  }

  // ---- formats and cursor ----
  const active = ref<Record<Format, boolean>>({ bold: false, orderedList: false, bulletList: false })

  function toggle(format: Format) {
    setEditable(true)
    const commands = editor!.chain().focus()
    if (format === 'bold') commands.toggleBold().run()
    else if (format === 'orderedList') commands.toggleOrderedList().run()
    else commands.toggleBulletList().run()
  }

  const isEditable = ref(true)
  function setEditable(on: boolean) {
    isEditable.value = on
    editor?.setEditable(on, false)
  }

  const showCursor = () => editor!.view.dispatch(editor!.state.tr.scrollIntoView())

  function focusEnd() {
    const { state, view } = editor!
    view.dispatch(state.tr.setSelection(TextSelection.atEnd(state.doc)))
    view.focus()
    showCursor()
  }

  /** Mark-up of somebody else, reduced to what a note can hold. */
  const clean = (html: string): string => (editor ? writeNote(readNote(html, editor.schema)) : '')

  /** Puts mark-up below the text, or in the place of an older state of it: lines that were written since then stay. */
  function write(html: string, old?: NoteNode) {
    const { state, view } = editor!
    const { size } = state.doc.content
    const isNew = (line: NoteNode) => hasText(line) && !old?.children.some((oldLine) => oldLine.eq(line))
    const lines = [...readNote(html, state.schema).children, ...(old ? state.doc.children.filter(isNew) : [])]
    view.dispatch(state.tr.replaceWith(old ? 0 : size, size, lines))
    focusEnd()
  }

  /** The keyboard, or a list above the text, has left it less room. */
  const resizing = new ResizeObserver(() => editor?.view.hasFocus() && showCursor())

  onMounted(() => {
    editor = new Editor({
      element: place.value!,
      extensions: noteFormats,
      // The sheet should show at once: no parser for an empty text, nothing that only reports what nobody asks for.
      content: { type: 'doc', content: [{ type: 'paragraph' }] },
      enableCoreExtensions: { drop: false, paste: false, delete: false, tabindex: false, textDirection: false },
      injectCSS: false,
      enableInputRules: false,
      enablePasteRules: false,
      editable: isEditable.value,
      editorProps: { attributes: { 'aria-label': '记录内容', 'aria-multiline': 'true', autocapitalize: 'off' } },
      onTransaction({ transaction }) {
        const { state } = editor!
        doc.value = state.doc
        for (const format of formats) active.value[format] = editor!.isActive(format)
        if (transaction.docChanged) tagTimer ||= window.setTimeout(readMentions, tagPause)
        // Moving the cursor closes the list, and opens none.
        if (transaction.docChanged || (picker.value && !openTrigger())) followTrigger()
      },
      onBlur,
    })
    // What the input method wrote last arrives a moment after it has ended.
    editor.view.dom.addEventListener('compositionend', () => window.setTimeout(() => editor && followTrigger(), 50))
    doc.value = editor.state.doc
    if (unread.value) fill(unread.value)
    resizing.observe(place.value!.parentElement!)
  })
  onBeforeUnmount(() => {
    resizing.disconnect()
    window.clearTimeout(tagTimer)
    editor?.destroy()
    editor = undefined
  })

  return {
    place,
    content,
    doc,
    isEmpty,
    isBlank,
    mentions,
    readMentions,
    removeMention,
    picker,
    pickMention,
    insertMention,
    active,
    toggle,
    isEditable,
    setEditable,
    focusEnd,
    clean,
    write,
    blur: () => editor?.view.dom.blur(),
    /** takes back the last change; false when there is none */
    undo: () => editor?.commands.undo() ?? false,
    redo: () => editor?.commands.redo(),
    text: () => editor!.state.doc.textBetween(0, editor!.state.doc.content.size, '\n', embedded),
  }
}

export type NoteText = ReturnType<typeof useNoteText>
