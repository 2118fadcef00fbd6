/*
 * Plants medication courses, each a parent row with its stages as reminders of their own. The
 * stages are lived through by `addLived`, so a running one already has its doses, and are then
 * tied to the course by parent id and stage number.
 */
import type { Account } from '../accounts.ts'
import { addCourse } from '../course.ts'
import { addDays, serverDay } from '../dates.ts'
import type { Db } from '../db.ts'
import { shares } from '../remindStore.ts'
import { oneself } from '../takeUserStore.ts'
import type { Family } from './family.ts'
import { addLived } from './reminds.ts'

type Stage = Parameters<typeof addLived>[3]

/**
 * Stages must be given in order, and the last needs `left`: the course runs from the start of the
 * first to the end of the last.
 */
function plant(db: Db, account: Account, takeUser: number, medicineName: string, stages: Stage[]) {
  const today = serverDay()
  const course = addCourse(db, account, {
    medicineName,
    takeUser,
    remindTime: addDays(today, -stages[0]!.since),
    remindTimeEnd: addDays(today, stages.at(-1)!.left!),
    remindTimeTime: '00:00',
    remindTimeEndTime: '23:59',
    remark: '疗程组合',
    childRemindList: [],
  })
  // Stage numbers begin at 1.
  return stages.map((stage, index) =>
    Object.assign(addLived(db, account, takeUser, stage), { parentId: course.id, stageNo: index + 1 }),
  )
}

/** A course of two stages: one that runs, and one that follows it. Of another one, the mother shares only the first stage. */
export function seedCourses(db: Db, account: Account, { self, motherAccount }: Family): void {
  // A negative `since` lies ahead: -10 starts in ten days, the day after the first stage ends.
  plant(db, account, self, '花粉季抗过敏', [
    { medicineName: '氯雷他定片', image: 'medicine_3.png', since: 4, left: 9 },
    { medicineName: '生理性海水鼻喷雾', image: 'medicine_6.png', since: -10, left: 23 },
  ])
  const [first] = plant(db, motherAccount, oneself(db, motherAccount).id, '补充维生素B12', [
    { medicineName: '甲钴胺片', image: 'medicine_2.png', since: 3, left: 24, takeTime: '08:00', repeatFrequency: 27 },
    { medicineName: '叶酸片', image: 'medicine_3.png', since: -25, left: 60, takeTime: '08:00' },
  ])
  db.insert(shares, { remindId: first!.id, userId: account.id, isEdit: false, isPush: false })
}
