import { computed, reactive, ref } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Qualitative } from '@/contract/qualitative.ts'
import { $get, $read, postInDoubt } from '@/shell/backend/http.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { useFlags } from '../useFlags.ts'

/** What an indicator can be set up from, with those that the user tracks already. */
export function useTemplates() {
  const templates = useReading(
    () => $get('/qualitative/getQualitativeList'),
    ({ msg }) => ToastError(msg),
  )
  const flags = useFlags()
  const hasFailed = ref(false)

  async function load(): Promise<boolean> {
    hasFailed.value = false
    const done = await Promise.all([templates.read(), flags.read()])
    hasFailed.value = !done.every(Boolean)
    return !hasFailed.value
  }

  /** Deletes a template of the user's own. True once it is gone, and the user knows. */
  async function remove({ id }: Pick<Qualitative, 'id'>, failure = ''): Promise<boolean> {
    const isGone = async () => {
      const left = await $read('/qualitative/getQualitativeList')
      return Boolean(left) && !left!.some((other) => sameId(other.id, id))
    }
    if (!(await isCarriedOut(postInDoubt('/qualitative/deleteQualitative', { id }), isGone, failure))) return false
    templates.change((list) => list.filter((other) => !sameId(other.id, id)))
    ToastSuccess('操作成功~')
    return true
  }

  /** Both lists, once both are read: without the one, nobody knows which names and templates are taken. */
  const ready = computed(() =>
    templates.data && flags.data ? { templates: templates.data, flags: flags.data } : undefined,
  )
  return reactive({ ready, hasFailed, load, remove, readFlags: flags.read })
}

export const isPreset = ({ createBy }: Pick<Qualitative, 'createBy'>): boolean => createBy === 'admin'
