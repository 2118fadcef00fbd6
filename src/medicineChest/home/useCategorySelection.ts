/*
 * Keeps which grid categories are ticked and hides or shows them together. The direction follows
 * the grid: while it shows hidden categories the action brings them back, otherwise it hides them.
 * The stored hidden list changes only after the backend has accepted the request, and then the
 * selection mode ends.
 */
import { computed, reactive, ref } from 'vue'
import { $post } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { isDone } from '../chests/chestRequests.ts'
import { uncategorised } from '../list/categories.ts'
import type { Categories } from './useCategories.ts'

/** Several categories of the grid, chosen to be hidden or shown again. */
export function useCategorySelection(categories: Categories) {
  const isAllOperate = ref(false)
  const checked = ref<string[]>([])
  let isBusy = false

  /** Medicines without a category always have their place. */
  const all = computed(() =>
    (categories.categoryList.value ?? [])
      .flat()
      .map(({ value }) => value)
      .filter((value) => value !== uncategorised.value),
  )
  // The length check matters: every() is true for an empty list, which would tick the box with
  // nothing to choose.
  const isCheckAll = computed(() => all.value.length > 0 && all.value.every((value) => checked.value.includes(value)))

  function start(): void {
    isAllOperate.value = true
    checked.value = []
  }
  function cancel(): void {
    isAllOperate.value = false
    checked.value = []
  }
  function select({ value }: { value: string }): void {
    checked.value = checked.value.includes(value)
      ? checked.value.filter((id) => id !== value)
      : [...checked.value, value]
  }

  function handleOperate(operation: string): void {
    if (operation === 'checkAll') checked.value = isCheckAll.value ? [] : all.value
    else if (operation === 'cancel') cancel()
    else if (operation === 'hideOnShow') void hideOnShow()
  }

  async function hideOnShow(): Promise<void> {
    // Ids and direction are taken before the question is asked, so the request and the local
    // update use the same ones whatever changes meanwhile.
    const ids = checked.value
    const isShow = categories.isShow.value
    if (!ids.length) return ToastSuccess('你未选中类别！')
    if (isBusy || !(await $modalOverlay.confirm(`确定${isShow ? '显示' : '隐藏'}选中类别?`))) return
    isBusy = true
    const body = ids.map((categoryId) => ({ categoryId }))
    const done = await isDone($post(isShow ? '/medicine/showCategory' : '/medicine/hideCategory', body))
    isBusy = false
    // After a failure the ticks stay, and the user can try again.
    if (!done) return
    // Removing the ids first avoids duplicates: with a and b hidden, hiding b and c gives a, b, c;
    // showing b leaves a.
    const others = categories.hideCateIds.value.filter((id) => !ids.includes(id))
    categories.keepHidden(isShow ? others : [...others, ...ids])
    cancel()
  }

  return reactive({ isAllOperate, checked, isCheckAll, start, cancel, select, handleOperate })
}
