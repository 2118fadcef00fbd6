import type { Case } from '@/contract/case.ts'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { addCalendar } from '@/domain/dates.ts'
import { visibleCaseTemplates } from '@/widgets/case/caseTemplates.ts'
import type { CaseTemplate } from '@/widgets/case/caseTemplates.ts'

/** Rules of the form that makes or changes a case. */

type Subject = Pick<Case, 'caseUser' | 'nickName'>

/** Old cases know their person by name only. */
const isSameCaseBinding = (other: Subject, { caseUser, nickName }: Subject): boolean =>
  other.caseUser ? sameId(other.caseUser, caseUser) : Boolean(nickName) && other.nickName === nickName

/** Whether another case of the same person has that name. `id`: the case that is changed. */
export function checkCaseName(name: string, subject: Subject, cases: readonly Case[], id?: Id): boolean {
  const wanted = name.trim()
  return (
    Boolean(wanted) &&
    cases.some(
      (other) => !sameId(other.id, id) && other.caseName.trim() === wanted && isSameCaseBinding(other, subject),
    )
  )
}

/** "儿童发烧-0315" */
export function templateName({ name }: CaseTemplate, caseTime: string): string {
  const { mm, dd } = addCalendar(caseTime)
  return `${name}-${String(mm).padStart(2, '0')}${String(dd).padStart(2, '0')}`
}

/** The templates with the kinds of indicators that the backend has for them; without an entry a template keeps its own. */
export const templatesWithKinds = (
  models: readonly { id: number; tagList?: { type: string }[] | null }[],
): CaseTemplate[] =>
  visibleCaseTemplates().map((template) => {
    const model = models.find(({ id }) => sameId(id, template.modelId))
    return model ? { ...template, flagTemplates: (model.tagList ?? []).map(({ type }) => type) } : template
  })

const skinNames: Record<string, string> = {
  child: '橙色',
  maternity: '紫色',
  pets: '黄色',
  surgery: '青色',
  bloodPressure: '深蓝',
  bloodGlucose: '橘色',
}
export const skinLabel = ({ id }: Pick<CaseTemplate, 'id'>): string => skinNames[id] ?? '蓝色'
