import { computed, ref } from 'vue'
import { ToastSuccess } from '@/shell/toast/toast.ts'

/**
 * A hold of half a second on one of a few things lets the user edit them all, and another one ends that:
 *
 *     const { isEditing, hold, isEndOfHold } = useHoldToEdit({ thing: '照片', mayEdit: () => isOwner, pause: 300 })
 *     <ul v-long-touch="hold" @click.capture="isEndOfHold() && $event.stopPropagation()">
 */
export function useHoldToEdit({
  thing,
  mayEdit,
  pause,
}: {
  thing: string
  mayEdit: () => boolean
  /** for so long after the hold, in ms, its last touch is no tap */
  pause: number
}) {
  const isEditing = ref(false)
  let isHeld = false
  let endedAt = -Infinity

  function handleLongTouch(): void {
    if (!mayEdit()) return
    isHeld = true
    isEditing.value = !isEditing.value
    try {
      navigator.vibrate?.(30)
    } catch {
      // A device that refuses to vibrate still takes the hold.
    }
    ToastSuccess(isEditing.value ? `已进入编辑：点 ✕ 删除，长按${thing}完成` : '已退出编辑')
  }

  function handleLongTouchEnd(): void {
    if (isHeld) endedAt = performance.now()
    isHeld = false
  }

  return {
    isEditing: computed({ get: () => isEditing.value && mayEdit(), set: (value) => (isEditing.value = value) }),
    hold: { time: 500, touchmove: true, handleLongTouch, handleLongTouchEnd },
    isEndOfHold: () => isHeld || performance.now() - endedAt < pause,
  }
}
