import type { TreatmentCourse } from '@/contract/remind.ts'

/** The name of the treatment course that a reminder belongs to, by the reminder's id. */
export const courseNamesOf = (courses: readonly TreatmentCourse[]): Record<string, string> =>
  Object.fromEntries(
    courses.flatMap(({ medicineName, childRemindList }) =>
      childRemindList.filter(({ id }) => id && medicineName).map(({ id }) => [id, medicineName]),
    ),
  )
