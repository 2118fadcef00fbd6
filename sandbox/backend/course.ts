/*
 * Keeps treatment courses and their stages in the one table of reminders: a course is a row of
 * type COURSE_PARENT, and a stage is a row whose `parentId` names it. Requests for a single course
 * pass through `courseFor`, which settles the right, before anything is read or changed.
 * `withStages` builds the replies from what the account may see, and `addStages` numbers and
 * stores new stages. Bodies are checked before the first insert, because the table has no
 * rollback.
 */
import type { CourseEndpoints } from '../../src/contract/course.ts'
import type { Id } from '../../src/contract/core.ts'
import type { CourseBody, RemindBody, TreatmentCourse } from '../../src/contract/remind.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { addRemind, columnsOf } from './remindForm.ts'
import { deleteRemind, remindFor, reminds, remindsOf, sharersOf, toReminds } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'

/**
 * Ids may arrive as text, hence the conversion. A row without `parentId` gives NaN, which equals
 * no id, so ordinary reminders never match.
 */
const isStageOf =
  (course: { id: number }) =>
  ({ parentId }: { parentId?: Id }) =>
    Number(parentId) === course.id

/** The course as the account may see or change it; the right to single stages of it is not enough. */
function courseFor(db: Db, user: Account, id: Id, right?: 'see' | 'own'): RemindRow {
  // The id of a stage or of an ordinary reminder ends here with 1004, like an unknown one.
  const course = known(db.rows(reminds).find((row) => row.id === Number(id) && row.remindType === 'COURSE_PARENT'))
  const seesAll = sharersOf(db, course).some((sharer) => sharer.id === user.id)
  // This must come before `remindFor`: an account that has a stage but is not among the course's
  // sharers gets 8000 here. An account without any stage goes on to `remindFor`, which decides by
  // `right`.
  if (!seesAll && remindsOf(db, user).some(isStageOf(course))) throw new Refusal(8000, '没有查看权限')
  return remindFor(db, user, course.id, right)
}

/**
 * Fetches the account's reminders once and divides them among the courses, so a course carries
 * only the stages that this account sees, possibly none.
 */
function withStages(db: Db, user: Account, courses: RemindRow[]): TreatmentCourse[] {
  const stages = toReminds(db, user, remindsOf(db, user))
  return toReminds(db, user, courses).map((course) => ({
    ...course,
    childRemindList: stages.filter(isStageOf(course)),
  }))
}

/** All stages or none. */
function addStages(db: Db, user: Account, course: RemindRow, bodies: RemindBody[]): void {
  // Called only for what it throws. Every body is checked before the first row is inserted, which
  // is what makes it all or nothing.
  bodies.forEach(columnsOf)
  const places = db
    .rows(reminds)
    .filter(isStageOf(course))
    .map(({ stageNo = 0 }) => Number(stageNo))
  // Counts on from the highest number, not from the number of stages: with 2 and 3 left, the next
  // is 4, while counting would give 3 a second time. The 0 covers a course without stages, whose
  // first stage becomes 1.
  const last = Math.max(0, ...places)
  for (const [index, body] of bodies.entries()) {
    Object.assign(addRemind(db, user, body), { parentId: course.id, stageNo: last + index + 1 })
  }
}

/** A treatment course, and its stages as ordinary reminders. */
export function addCourse(db: Db, user: Account, body: CourseBody): RemindRow {
  const stages = body.childRemindList
  // `addStages` checks them too, but only after the course is stored. Without this check a refused
  // stage would leave an empty course behind.
  stages.forEach(columnsOf)
  const now = serverTime()
  // The fields after `columnsOf(body)` win over what was sent. Time, dose and unit stay empty on
  // the course, as its stages carry them.
  const course = db.insert(reminds, {
    ...columnsOf(body),
    medicineName: body.medicineName,
    remindType: 'COURSE_PARENT',
    takeTime: '',
    dose: '',
    unit: '',
    remindTime: body.remindTime ?? '',
    takeUser: Number(body.takeUser),
    createBy: user.id,
    createTime: now,
    updateTime: now,
  })
  addStages(db, user, course, stages)
  return course
}

/**
 * The clock list starts from the courses of all accounts and keeps those that the account created
 * or of which it sees at least one stage.
 */
export default handlers<CourseEndpoints>({
  'GET /remind/getCourseRemindClockList': ({ db, user }) =>
    withStages(
      db,
      user,
      db.rows(reminds).filter(({ remindType }) => remindType === 'COURSE_PARENT'),
    ).filter(({ createBy, childRemindList }) => createBy === user.id || childRemindList.length),
  'GET /remind/getCourseRemindDetail': ({ query, db, user }) =>
    withStages(db, user, [courseFor(db, user, query.parentId, 'see')])[0]!,

  'POST /remind/addCourseStage': ({ body, db, user }) => {
    const course = courseFor(db, user, body.parentId)
    // Done before the course is touched, so a refused stage leaves its name and dates as they
    // were.
    addStages(db, user, course, body.childRemindList)
    const { medicineName, remindTime, remindTimeEnd, remindTimeTime, remindTimeEndTime } = columnsOf(body)
    const changes = { medicineName, remindTime, remindTimeEnd, remindTimeTime, remindTimeEndTime }
    // A field that was left out keeps its value, while an empty text counts as sent and overwrites
    // it.
    const sent = Object.entries(changes).filter(([, value]) => value !== undefined)
    Object.assign(course, Object.fromEntries(sent), { updateTime: serverTime() })
    return null
  },
  'POST /remind/deleteCourseStage': ({ body, db, user }) => {
    const stage = remindFor(db, user, body.id, 'own')
    // A reminder that belongs to no course is answered like a missing one, so this endpoint
    // deletes nothing but stages.
    if (!stage.parentId) throw new Refusal(1004, '数据不存在')
    deleteRemind(db, stage)
    return null
  },
  'POST /remind/deleteCourseRemind': ({ body, db, user }) => {
    const course = courseFor(db, user, body.id, 'own')
    // Takes the stages from the stored rows and not from the account's view. `filter` returns a
    // new array, so deleting inside the loop skips none.
    for (const stage of db.rows(reminds).filter(isStageOf(course))) deleteRemind(db, stage)
    deleteRemind(db, course)
    return null
  },
})
