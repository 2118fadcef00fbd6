import { nextTick, onActivated, onMounted, watch } from 'vue'
import type { Ref } from 'vue'
import { dayOfDate } from '@/domain/days.ts'
import { now } from '@/shell/now.ts'
import { localStore } from '@/shell/storage.ts'

/**
 * Today's list opens where the doses of the present hour can be seen, with as much of what was missed before them as fits;
 * another day's at its top. Who comes back from a detail screen finds the list as he left it.
 */
export function useCurrentHour(list: Readonly<Ref<HTMLElement | null>>, currenTime: () => string, isDrawn: () => boolean): void {
  async function open(): Promise<void> {
    await nextTick()
    await nextFrame()
    const screen = list.value?.closest('.screen, .remindMeds')
    if (!screen) return
    screen.scrollTop = 0
    const day = currenTime()
    if (day !== dayOfDate(now())) return
    const hour = `${String(now().getHours()).padStart(2, '0')}:`
    // The end of a long list is drawn later, and who has begun to read by then is left alone.
    while (list.value && currenTime() === day && screen.scrollTop === 0) {
      const rows = [...list.value.querySelectorAll<HTMLElement>(`[data-time^="${hour}"]`)]
      const time = rows[0]?.dataset.time
      const own = rows.filter((row) => row.dataset.time === time)
      if (isDrawn() || rows.length > own.length) {
        own.at(-1)?.scrollIntoView({ block: 'nearest' })
        own[0]?.scrollIntoView({ block: 'nearest' })
        return
      }
      await nextFrame()
    }
  }

  onMounted(open)
  onActivated(() => localStore.get('thisScrollTop') === null && open())
  watch(currenTime, open)
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))
