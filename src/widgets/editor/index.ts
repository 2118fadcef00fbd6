import { reactive } from 'vue'
import type { Case, CaseRecord, Note, NoteForm } from '@/contract/case.ts'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { RemindFeedback } from '@/contract/remind.ts'
import { toDate } from '@/domain/dates.ts'
import { $create } from '@/shell/backend/createOnce.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import type { FreeNoteProps } from './noteEditor.ts'
import { openNote } from './openNote.ts'
import { withoutLoss } from './othersChange.ts'
import type { NoteTask } from './openNote.ts'

/**
 * The one way to write and change notes, from any screen:
 *
 *     const saved = await writeNote({ place: 'home', remindList, reminderId })
 *     const saved = await writeCaseRecord(caseDetail)            // with a record: changes it
 *     const saved = await writeRemindRecord(remind, record)
 *     if (saved) void reload()
 *
 * The editor opens over the screen, in its colours; nothing is placed there. It asks about an unsaved draft first, keeps
 * what was written when it is left, asks before the changes of a record are lost, stores the note and says so. The promise
 * resolves to the stored note, or to undefined when the user has left it. A note is shown with `NoteText.vue`.
 */

const addNote: NoteTask['save'] = (form) =>
  $create('/case/addNote', form, async () => (await $read('/case/noteList'))?.filter(isLike(form)))
const isLike = (form: NoteForm) => (other: Note) =>
  other.note === form.note &&
  other.photo === form.photo &&
  toDate(other.recordTime).getTime() === toDate(form.recordTime).getTime()
const updateNote =
  (id: Id): NoteTask['save'] =>
  async (note) =>
    (await $post('/case/updateNote', { id, ...note })).data
const quiet = { skipBizToast: true }

async function readNote(id: Id) {
  const stored = (await $read('/case/noteList', {}, quiet))?.find((other) => sameId(other.id, id))
  return stored && { html: stored.note, photo: stored.photo }
}

const places = {
  /** "记一下" and "记录": the home screen and a member's day */
  home: {
    draft: 'noteDraftRemindMeds',
    placeholder: '什么都可以记，症状、心情、医生说的话……',
    told: '记录创建成功，可在「诊籍-随记本」中查看',
  },
  notebook: { draft: 'noteDraftRandomNote', placeholder: '今天感觉怎么样？随手记一记', told: '记录创建成功' },
  cases: { draft: 'noteDraftMedicalRecord', placeholder: '今天整体状态怎么样？', told: '记录创建成功' },
} as const

/** A free note. Lists that are left out are read while the editor opens: all reminders, and all cases, of the user. */
export function writeNote({
  place,
  note,
  ...about
}: {
  place: keyof typeof places
  /** the note that is changed */
  note?: Note
  remindList?: FreeNoteProps['remindList']
  caseList?: FreeNoteProps['caseList']
  /** the reminder that a new note begins with */
  reminderId?: Id | null
}): Promise<NoteForm | undefined> {
  const { draft, placeholder, told } = places[place]
  const free: FreeNoteProps = reactive({ ...about, placeholder })
  if (!free.remindList)
    void $read('/remind/getRemindList1', { clockDate: today.value }).then((list) => (free.remindList = list))
  if (!free.caseList) void readCases().then((list) => (free.caseList = list))
  if (!note) return openNote({ draft, free, told, save: addNote })
  const { id, recordTime, photo } = note
  return openNote({
    draft,
    free,
    record: { caseContent: note.note, recordTime, recordImg: photo },
    // The owner of a case may change what was filed there.
    save: withoutLoss({ html: note.note, photo }, () => readNote(id), updateNote(id)),
  })
}

const readCases = async () =>
  (await Promise.all(([1, 2] as const).map((type) => $read('/case/caseList', { type })))).flatMap((list) => list ?? [])

/** A process record of a case. `viewFirst`: it opens to be read, and the first tap begins the writing. */
export function writeCaseRecord(
  {
    id: caseId,
    caseName,
    medicineList,
  }: Pick<Case, 'id' | 'caseName'> & { medicineList?: { id: Id; medicineName?: string }[] | null },
  record?: Pick<CaseRecord, 'id' | 'noteId' | 'caseContent' | 'recordTime' | 'recordPhoto'>,
  { viewFirst = false } = {},
): Promise<NoteForm | undefined> {
  return openLinked('noteDraftRecord', '记录创建成功', {
    linked: {
      caseId,
      caseDetail: { id: caseId, caseName },
      remindList: medicineList,
      caseRecordId: record?.id,
      recordNoteId: record?.noteId,
      viewFirst,
    },
    record: record && { caseContent: record.caseContent, recordTime: record.recordTime, recordImg: record.recordPhoto },
    async read() {
      const stored = (await $read('/case/caseDetail', { id: caseId }, quiet))?.caseRecordList.find(({ id }) =>
        sameId(id, record!.id),
      )
      return stored && { html: stored.caseContent, photo: stored.recordPhoto }
    },
    update: async ({ note, photo, recordTime }) => {
      const body = { id: record!.id, caseId, caseContent: note, recordPhoto: photo, recordTime }
      return (await $post('/case/updateCaseRecord', body)).data
    },
  })
}

/** A process record of a reminder. */
export function writeRemindRecord(
  remind: { id: Id; medicineName?: string; nickName?: string },
  record?: Pick<RemindFeedback, 'id' | 'noteId' | 'effectDesc' | 'takeDetailTime' | 'recordPhoto'>,
): Promise<NoteForm | undefined> {
  return openLinked('noteDraftRemindDetail', undefined, {
    linked: { remindList: [remind], reminderId: remind.id, reminderRecordId: record?.id, recordNoteId: record?.noteId },
    record: record && {
      caseContent: record.effectDesc,
      recordTime: record.takeDetailTime,
      recordImg: record.recordPhoto,
    },
    async read() {
      const { data: reply } = await $post('/remindFeedback/getRemindDetails', { remindId: remind.id })
      const stored = isSuccess(reply)
        ? reply.data.remindFeedbackList?.find(({ id }) => sameId(id, record!.id))
        : undefined
      return stored && { html: stored.effectDesc, photo: stored.recordPhoto }
    },
    update: async ({ note, photo, recordTime }) => {
      const body = { id: record!.id, effectDesc: note, recordPhoto: photo, takeDetailTime: recordTime }
      return (await $post('/remindFeedback/updateRemindFeedback', body)).data
    },
  })
}

/** What was filed from a note changes with it, and a new record is a note: the backend files it by its mention. */
function openLinked(
  draft: NoteTask['draft'],
  told: string | undefined,
  {
    linked,
    record,
    read,
    update,
  }: Pick<NoteTask, 'linked' | 'record'> & { read: Parameters<typeof withoutLoss>[1]; update: NoteTask['save'] },
): Promise<NoteForm | undefined> {
  const task = { draft, linked: { ...linked, isSelect: true }, record }
  const noteId = linked?.recordNoteId
  if (!record) return openNote({ ...task, told, save: addNote })
  const opened = { html: record.caseContent ?? '', photo: record.recordImg }
  return openNote({
    ...task,
    told: '记录修改成功',
    save: withoutLoss(opened, read, noteId ? updateNote(noteId) : update),
  })
}
