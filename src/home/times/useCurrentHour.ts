import { nextTick, onActivated, onMounted, watch } from 'vue'
import type { Ref } from 'vue'
import { dayOfDate } from '@/domain/days.ts'
import { now } from '@/shell/time/now.ts'
import { localStore } from '@/shell/state/storage.ts'

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))

/**
 * Today's list opens where the doses of the present hour can be seen, with as much of what was missed before them as fits;
 * another day's at its top. Who comes back from a detail screen finds the list as he left it.
 *
 * `times` names the time behind each element of the list, up to what is settled; `drawUpTo` has it drawn that far.
 */
export function useCurrentHour(
  list: Readonly<Ref<HTMLElement | null>>,
  currenTime: () => string,
  times: () => readonly (string | undefined)[],
  drawUpTo: (place: number) => void,
): void {
  async function open(): Promise<void> {
    await nextTick()
    await nextFrame()
    const screen = list.value?.closest('.screen')
    if (!screen) return
    screen.scrollTop = 0
    const day = currenTime()
    if (day !== dayOfDate(now())) return
    const hour = `${String(now().getHours()).padStart(2, '0')}:`
    const first = times().findIndex((time) => time?.startsWith(hour))
    if (first < 0) return
    const last = times().lastIndexOf(times()[first])
    drawUpTo(last)
    // Who has begun to read by then is left alone.
    while (list.value && currenTime() === day && screen.scrollTop === 0) {
      const end = list.value.children[last]
      if (end) {
        end.scrollIntoView({ block: 'nearest' })
        list.value.children[first]?.scrollIntoView({ block: 'nearest' })
        return
      }
      await nextFrame()
    }
  }

  onMounted(open)
  onActivated(() => localStore.get('thisScrollTop') === null && open())
  watch(currenTime, open)
}
