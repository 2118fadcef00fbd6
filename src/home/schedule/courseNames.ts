import type { TreatmentCourse } from '@/contract/remind.ts'

type Stage = { id?: number; remindId?: number } | null

/** The name of the treatment course that a reminder belongs to, by the reminder's id. */
export function courseNamesOf(answer: unknown): Record<string, string> {
  // The backend wraps the list twice at times.
  const courses = [answer, (answer as { data?: unknown } | null)?.data].find(Array.isArray) as
    TreatmentCourse[] | undefined
  const stages = (courses ?? [])
    .filter(({ medicineName }) => medicineName)
    .flatMap(({ medicineName, childRemindList }) =>
      ((childRemindList ?? []) as Stage[]).map((stage) => [stage?.id ?? stage?.remindId, medicineName] as const),
    )
  return Object.fromEntries(stages.filter(([id]) => id))
}
