import { computed, reactive, ref, watch } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { caseRights } from '@/domain/caseRights.ts'
import { indicatorName, isOwnIndicator, isTracked } from '@/domain/indicators.ts'
import { $get, $post, $read, noRecord } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { removeFlag } from './removeFlag.ts'
import { isPreset } from './setUp/useTemplates.ts'

/** One tracked indicator, and what its user may do with it. `caseId` is the case through which somebody else's is seen. */
export function useIndicator(flagId: string, caseId: string) {
  const reading = useReading(
    () => readFlag(flagId),
    ({ msg }) => ToastError(msg),
  )
  const flag = computed(() => reading.data)
  /** It stands in the user's own list. Only through a case is somebody else's ever opened. */
  const isListed = ref(!caseId)
  const isOwn = computed(() => Boolean(flag.value && (isOwnIndicator(flag.value, accountId()) ?? isListed.value)))

  /** The case lets its members measure for the patient. */
  const isShared = ref(false)
  watch(flag, async (shown, before) => {
    if (!shown || before || isOwn.value || !caseId) return
    const isNameless = isOwnIndicator(shown, accountId()) === undefined
    const [its, mine] = await Promise.all([
      $read('/case/caseDetail', { id: caseId }),
      isNameless ? $read('/qualitative/getFlagList') : [],
    ])
    isShared.value = Boolean(its && caseRights(its, accountId()).canEditMetric)
    isListed.value = Boolean(mine?.some(({ id }) => sameId(id, flagId)))
  })

  /**
   * Gives the title another name: the indicator's own, else that of its template. A preset template keeps its name, which
   * is on every form of its kind. True once it is stored.
   */
  async function rename(typed: string, what: 'title' | 'template' = 'title'): Promise<boolean> {
    const [shown, name] = [flag.value, typed.trim()]
    if (!name) return said('请输入名称')
    if (!shown?.qualitative?.id) return said('数据异常，无法修改')
    const flags = await $read('/qualitative/getFlagList')
    if (!flags) return said('校验失败，请重试')
    const { qualitative } = shown
    if (isNameTaken(flags, shown, name, isPreset(qualitative) ? 'title' : what)) return said('名称已存在')

    const ownName = isPreset(qualitative) || (what === 'title' && shown.name)
    // Not every backend stores the name of an indicator. One without a name has that of its template, which takes the new one
    // unless another indicator shows it as well.
    const mayNameTemplate =
      !shown.name && !flags.some(({ id, qualitative: its }) => !sameId(id, flagId) && sameId(its?.id, qualitative.id))
    const nameFlag = () => $post('/qualitative/updateFlag', { ...withoutParts(shown), name })
    const nameTemplate = () =>
      $post('/qualitative/updateQualitative', {
        ...qualitative,
        name,
        fieldList: qualitative.fieldList.map(({ fieldValList: _values, ...field }) => field),
      })
    for (const store of ownName ? [nameFlag, ...(mayNameTemplate ? [nameTemplate] : [])] : [nameTemplate]) {
      const reply = (await store().catch(() => undefined))?.data
      if (!isSuccess(reply)) return said(reply?.msg || '修改失败')
      const stored = ownName && (await $read('/qualitative/getFlagById', { id: flagId }, { isUnseen: true }))
      if (stored && indicatorName(stored).trim() !== name) {
        // Its own name, which stays, would hide that of the template.
        if (stored.name) break
        continue
      }
      reading.change((now) =>
        store === nameFlag ? { ...now, name } : { ...now, qualitative: { ...now.qualitative, name } },
      )
      ToastSuccess('修改成功')
      return true
    }
    return said('修改失败')
  }

  /** Asks, and deletes it with all its values, and the user's own template with the last indicator that needs it. */
  async function remove(): Promise<boolean> {
    const { qualitative } = flag.value!
    if (!(await removeFlag(flag.value!))) return false
    if (qualitative.id && qualitative.createBy !== 'admin') {
      const others = await $read('/qualitative/getFlagList')
      if (others && !isTracked(others, qualitative.id))
        void $post('/qualitative/deleteQualitative', { id: qualitative.id }).catch(() => {})
    }
    return true
  }

  return reactive({
    flag,
    hasFailed: computed(() => reading.hasFailed),
    read: reading.read,
    isOwn,
    canRecord: computed(() => isOwn.value || isShared.value),
    rename,
    remove,
  })
}

const shown = { saysGone: true }

/** One that has lost its template is gone as well. */
async function readFlag(id: string): Promise<Reply<Flag>> {
  const reply = await $get('/qualitative/getFlagById', { id }, shown)
  if (!isSuccess(reply)) return reply
  return { ...reply, data: reply.data?.qualitative ? reply.data : noRecord('这个指标已经不在了', shown) }
}

function said(problem: string): false {
  ToastError(problem)
  return false
}

/** What of an indicator `updateFlag` takes back. */
export function withoutParts({ qualitative: _template, ...flag }: Flag) {
  const {
    fieldList: _fields,
    typeName: _type,
    ...own
  } = flag as typeof flag & { fieldList?: unknown; typeName?: unknown }
  return own
}

/** Another template has this name, or as a title another indicator. */
function isNameTaken(
  flags: readonly Flag[],
  { id, qualitative }: Flag,
  name: string,
  what: 'title' | 'template',
): boolean {
  return flags.some((other) => {
    const isTitle = what === 'title' && !sameId(other.id, id) && other.name === name
    return isTitle || (!sameId(other.qualitative?.id, qualitative.id) && other.qualitative?.name === name)
  })
}
