import type { TreatmentCourse } from '@/contract/remind.ts'

type Stage = { id?: number; remindId?: number } | null

/** The name of the treatment course that a reminder belongs to, by the reminder's id. */
export function courseNamesOf(courses: TreatmentCourse[]): Record<string, string> {
  const stages = courses
    .filter(({ medicineName }) => medicineName)
    .flatMap(({ medicineName, childRemindList }) =>
      ((childRemindList ?? []) as Stage[]).map((stage) => [stage?.id ?? stage?.remindId, medicineName] as const),
    )
  return Object.fromEntries(stages.filter(([id]) => id))
}
