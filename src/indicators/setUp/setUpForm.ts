import type { Id } from '@/contract/core.ts'
import { sameId } from '@/contract/core.ts'
import type { BodyOf, Spec } from '@/contract/index.ts'
import type { FieldRow, Flag, Qualitative, SceneTag } from '@/contract/qualitative.ts'
import { addMonths, dayOf } from '@/domain/days.ts'
import { indicatorName, isBlank, unitsOf } from '@/domain/indicators.ts'
import { rangeToStore, rangeToView, targetText } from '@/domain/metricRange.ts'
import { reachTimeOf } from '@/domain/reachTime.ts'
import { findOddNumber, settled } from './rangeEntry.ts'
import type { Fault, RangeEntry } from './rangeEntry.ts'

/** A new indicator, as it is filled in: of a template, or with a template of its own. */
export interface SetUpForm {
  /** 0: a new one */
  templateId: Id
  /** of the template; what the user calls a new one */
  groupName: string
  /** the user's name for the indicator of a template */
  flagName: string
  /** unit of all fields that had the same one; a new template has one a field */
  unit: string
  entries: NamedEntry[]
  scenes: { tag: SceneTag; entries: RangeEntry[] }[]
  /** "YYYY-MM-DD" */
  day: string
  reward: string
}

export interface NamedEntry extends RangeEntry {
  name: string
  unit: string
}

export const mostFields = 5

export const emptyEntry = (): NamedEntry => ({
  field: { fieldName: '' },
  name: '',
  unit: '',
  lower: '',
  upper: '',
  value: '',
})

export const newForm = (today: string): SetUpForm => ({
  templateId: 0,
  groupName: '',
  flagName: '',
  unit: '',
  entries: [emptyEntry()],
  scenes: [],
  day: addMonths(today, 3),
  reward: '',
})

/** `kindUnit`: of the template's kind, for fields without one. */
export function formOf(template: Qualitative, kindUnit: string, today: string): SetUpForm {
  const entries = template.fieldList.map((field) => ({
    field,
    name: field.fieldName,
    unit: unitsOf([field]) || kindUnit,
    ...rangeToView(field),
    value: '',
  }))
  return { ...newForm(today), templateId: template.id, groupName: template.name, unit: entries[0]?.unit ?? '', entries }
}

/** The unit that a field has by now: the form's own, unless the field had another one. */
export function unitOf(form: SetUpForm, { unit }: Pick<NamedEntry, 'unit'>): string {
  const shared = form.entries[0]?.unit
  return form.templateId && unit === shared && form.unit.trim() ? form.unit.trim() : unit.trim()
}

/** Takes a situation in, with the range suggested for it, or out again with all that was typed for it. */
export function toggleScene(
  { scenes, entries }: Pick<SetUpForm, 'scenes' | 'entries'>,
  tag: SceneTag,
): SetUpForm['scenes'] {
  if (scenes.some((scene) => sameId(scene.tag.id, tag.id)))
    return scenes.filter((scene) => !sameId(scene.tag.id, tag.id))
  // The suggestion is one range: of several fields it would fit one.
  const suggested = entries.length === 1 && !isBlank(tag.target) ? rangeToView(tag) : undefined
  return [
    ...scenes,
    { tag, entries: entries.map(({ field, lower, upper }) => ({ field, lower, upper, ...suggested, value: '' })) },
  ]
}

const missing = '有未输入项！'
const findGap = (entry: RangeEntry): Fault | undefined => {
  const box = (['lower', 'upper', 'value'] as const).find((one) => !entry[one])
  return box && { message: missing, entry, box }
}

/** What holds the save back, if anything does. */
export function findFault(
  form: SetUpForm,
  { flags, templates }: { flags: readonly Flag[]; templates: readonly Qualitative[] },
): Fault | undefined {
  const name = (form.templateId ? form.flagName : form.groupName).trim()
  if (!name) return { message: form.templateId ? '请输入指标名称' : '请输入指标组名称' }
  if (form.templateId && isNameTaken(name, flags)) return { message: '该指标名称已存在' }
  if (!form.templateId && isGroupTaken(name, templates)) return { message: '该指标已存在' }
  if (!form.day) return { message: '请输入达成时间！' }
  const nameless = form.templateId ? undefined : form.entries.find((entry) => !entry.name.trim())
  if (nameless) return { message: missing, entry: nameless }
  const all = [...form.entries, ...form.scenes.flatMap((scene) => scene.entries)]
  for (const entry of all) {
    const fault = findGap(settled(entry)) ?? findOddNumber(settled(entry))
    if (fault) return { ...fault, entry }
  }
  return undefined
}

export const isNameTaken = (name: string, flags: readonly Flag[]): boolean =>
  name.trim() !== '' && flags.some((flag) => indicatorName(flag).trim() === name.trim())
export const isGroupTaken = (name: string, templates: readonly Qualitative[]): boolean =>
  name.trim() !== '' && templates.some((template) => template.name.trim() === name.trim())

/**
 * What is sent of a form without faults. The form keeps what was typed. `now` is the time on the user's own clock: dated by
 * the backend, the first values would stay the newest for hours abroad.
 */
export function toBody(
  form: SetUpForm,
  type: string,
  now: string,
): BodyOf<Spec<'POST', '/qualitative/addQualitative'>> {
  const entries = form.entries.map((entry) => ({ ...settled(entry), name: entry.name, unit: unitOf(form, entry) }))
  const rowOf = (entry: RangeEntry, unit: string, rest?: Partial<FieldRow>) => {
    const { fieldValList: _earlier, ...field } = entry.field
    return { ...field, ...rangeToStore(entry), unit, fieldVal: entry.value, valCreateTime: now, ...rest }
  }
  return {
    id: form.templateId,
    name: form.groupName.trim(),
    type: (form.templateId ? type : 'custom') as Qualitative['type'],
    flagName: form.templateId ? form.flagName.trim() : '',
    qualitativeType: 2,
    fieldList: [
      ...entries.map((entry) => rowOf(entry, entry.unit, { fieldName: entry.name.trim() })),
      ...form.scenes.flatMap(({ tag, entries: own }) =>
        own.map((entry, at) => rowOf(settled(entry), entries[at]!.unit, { tagId: tag.id })),
      ),
    ],
    reachTime: reachTimeOf(form.day, dayOf(now)),
    target: targetText(entries),
    reachReward: form.reward.trim(),
  }
}
