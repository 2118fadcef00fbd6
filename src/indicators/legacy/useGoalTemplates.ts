/*
 * Keeps the list of templates that a goal can be made from, and the goal that is being filled in.
 * Stored templates come from the shared source through `load`, those the user has just begun live
 * here without an id. Choosing one builds `goal` from it, but both share the same rows, so what is
 * typed survives a change to another template and back. Renaming or deleting a stored one goes
 * through the backend and then loads the list again.
 */
import { computed, ref } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Qualitative } from '@/contract/qualitative.ts'
import { isTracked } from '@/domain/indicators.ts'
import { $post } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { isPreset, useTemplates } from '../setUp/useTemplates.ts'
import { rowsOf } from './goalForm.ts'
import type { Goal, GoalRow } from './goalForm.ts'

/** What can be chosen for a goal. What is typed into its rows stays with it. */
export interface Choice {
  /** without an id until it is saved */
  template: Pick<Qualitative, 'name'> & Partial<Qualitative>
  rows: GoalRow[]
}

export const custom = '自定义'
const nothing = (): Goal => ({ template: { id: 0, name: '' }, rows: rowsOf({}), reachTime: '', reachReward: '' })

/** The templates for a new goal, and the one that is chosen. `wanted` is a template's name, "自定义" or nothing. */
export function useGoalTemplates(wanted: string) {
  const source = useTemplates()
  const choices = ref<Choice[]>([])
  const chosen = ref<Choice>()
  const goal = ref(nothing())

  async function load(): Promise<void> {
    if (!(await source.load())) return
    const isStored = ({ template: { id } }: Choice) => Boolean(id)
    const stored = source.ready!.templates.filter(({ qualitativeType }) => Number(qualitativeType) === 2)
    // Rows already typed are carried over by template id; a template seen for the first time gets
    // new ones. Choices without an id are unknown to the backend and have to be added again, or a
    // reload would lose them.
    choices.value = [
      ...stored.map((template) => ({
        template,
        rows: choices.value.find((one) => sameId(one.template.id, template.id))?.rows ?? rowsOf(template),
      })),
      ...choices.value.filter((one) => !isStored(one)),
    ]
    // An empty `wanted` takes the first stored template, "自定义" takes none, and any other name must
    // match exactly.
    const isWanted = ({ template }: Choice) => !wanted || (wanted !== custom && template.name === wanted)
    const first = choices.value.find((one) => isStored(one) && isWanted(one))
    if (first) rationChange(first)
    else {
      chosen.value = undefined
      goal.value = nothing()
    }
  }

  function rationChange(choice: Choice): void {
    // Choosing the same one again must not rebuild the goal, which would put its reach time and
    // reward back.
    if (choice === chosen.value) return
    chosen.value = choice
    // Older templates bring their own reach time and reward along.
    const {
      id = 0,
      name,
      createBy,
      reachTime = '',
      reachReward = '',
    } = choice.template as Choice['template'] & Partial<Goal>
    // The rows are handed over, not copied. The default above covers only undefined, so a null
    // reward is turned into empty text here.
    goal.value = { template: { id, name, createBy }, rows: choice.rows, reachTime, reachReward: reachReward ?? '' }
  }

  /** Begins a template of the user's own. False: the name does not do, and the user knows why. */
  function addRationCustom(name: string): boolean {
    const isTaken = choices.value.some(({ template }) => template.name === name)
    const problem =
      name.length > 10
        ? '身体指标名称不能超过10位!'
        : !name
          ? '身体指标名称不能为空'
          : isTaken
            ? '身体指标名称已存在'
            : ''
    if (problem) {
      ToastSuccess(problem)
      return false
    }
    choices.value.push({ template: { name }, rows: rowsOf({}) })
    // Read back from the list, so that it is the reactive object that later comparisons with
    // `chosen` see.
    rationChange(choices.value.at(-1)!)
    return true
  }

  async function rename(choice: Choice, name: string): Promise<boolean> {
    const { template } = choice
    if (!name.trim()) {
      ToastSuccess('请输入内容')
      return false
    }
    if (!template.id) {
      template.name = name
      // The goal has a template object of its own, so the new name must be written there too.
      if (choice === chosen.value) goal.value.template.name = name
      return true
    }
    const response = await $post('/qualitative/updateQualitative', { ...template, id: template.id, name }).catch(
      () => undefined,
    )
    if (!isSuccess(response?.data)) {
      if (response) ToastError(response.data.msg)
      return false
    }
    ToastSuccess('操作成功~')
    void load()
    return true
  }

  async function remove({ template }: Choice): Promise<void> {
    const { id } = template
    // Checked before the question: a template that an indicator still uses can't be deleted. One
    // without an id skips this and the backend.
    if (id && isTracked(source.ready?.flags ?? [], id)) return void $modalOverlay.alert('请先将对应的身体指标删除!')
    if (!(await $modalOverlay.confirm('是否删除!'))) return
    if (id && !(await source.remove({ id }))) return
    choices.value = choices.value.filter((one) => one.template !== template)
    void load()
  }

  const isOwn = ({ template }: Choice) => !isPreset({ createBy: template.createBy ?? '' })
  return {
    source,
    load,
    goal,
    chosen,
    presets: computed(() => choices.value.filter((one) => !isOwn(one))),
    own: computed(() => choices.value.filter(isOwn)),
    rationChange,
    addRationCustom,
    rename,
    remove,
  }
}
