import type { Account } from '../accounts.ts'
import { addCourse } from '../course.ts'
import { addDays, serverDay } from '../dates.ts'
import type { Db } from '../db.ts'
import type { Family } from './family.ts'
import { addLived } from './reminds.ts'

/** A course of two stages: one that runs, and one that follows it. */
export function seedCourses(db: Db, account: Account, { self }: Family): void {
  const today = serverDay()
  const stages = [
    { medicineName: '氯雷他定片', image: 'medicine_3.png', since: 4, left: 9 },
    { medicineName: '生理性海水鼻喷雾', image: 'medicine_6.png', since: -10, left: 23 },
  ]
  const course = addCourse(db, account, {
    medicineName: '花粉季抗过敏',
    takeUser: self,
    remindTime: addDays(today, -4),
    remindTimeEnd: addDays(today, 23),
    remindTimeTime: '00:00',
    remindTimeEndTime: '23:59',
    remark: '疗程组合',
    childRemindList: [],
  })
  for (const [index, stage] of stages.entries()) {
    Object.assign(addLived(db, account, self, stage), { parentId: course.id, stageNo: index + 1 })
  }
}
