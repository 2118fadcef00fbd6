import { defineComponent, h, shallowRef, watch } from 'vue'
import type { Component } from 'vue'
import { renewPage } from './renewPage.ts'
import { openLoading } from '../toast/toast.ts'
import { useOverlay } from './overlay.ts'

/** Most sheets are there sooner: nothing is said about their way until then. */
const soon = 400
/** After that the user gets his screen back. */
const patience = 15_000

/**
 * A sheet, or anything else that lies over a screen, whose code is fetched when it first opens:
 *
 *   const FilterSheet = lazySheet(() => import('./FilterSheet.vue'))
 *
 *   <FilterSheet :visible="isOpen" :list="list" @close="isOpen = false" />
 *
 * It needs no `v-if`: nothing is there until `visible` is on, and from then on the sheet stays, so that it can fade out.
 * Back calls it off while it is on its way. Where it can't be fetched the user is told, and the screen gets `close`: the
 * next tap tries again.
 *
 * A sheet whose flag or event has another name says so: `lazySheet(load, { visible: 'addPersonnelFlag', close: 'clean' })`.
 * One that is placed only while it is needed, as the full-screen pickers are, has its `v-if` and no `visible`. One that
 * knows by itself when it is open is only fetched by `visible`.
 */
export function lazySheet<Sheet extends Component>(
  load: () => Promise<{ default: Sheet }>,
  { visible = 'visible', close = 'close' } = {},
): Sheet {
  const sheet = shallowRef<Sheet>()

  const place = defineComponent({
    inheritAttrs: false,
    props: { [visible]: { type: Boolean, default: undefined } },
    setup(props: Record<string, boolean | undefined>, { attrs, emit, slots }) {
      const isOpen = () => props[visible] !== false
      const isMissing = () => isOpen() && !sheet.value
      useOverlay(isMissing, () => emit(close))

      function fetchSheet(isNeeded: boolean, _before: unknown, onCleanup: (end: () => void) => void): void {
        if (!isNeeded) return
        let endLoading = () => {}
        const timers = [
          window.setTimeout(() => (endLoading = openLoading('加载中')), soon),
          window.setTimeout(() => fail(new Error('no answer')), patience),
        ]
        let isWaiting = true
        function end(): void {
          isWaiting = false
          timers.forEach(window.clearTimeout)
          endLoading()
        }
        function fail(error: unknown): void {
          if (!isWaiting) return
          end()
          console.error('a sheet could not be loaded', error)
          void renewPage(error, '没有加载出来，请检查网络后重试')
          emit(close)
        }
        onCleanup(end)
        load().then((module) => (sheet.value = module.default), fail)
      }
      watch(isMissing, fetchSheet, { immediate: true })

      let wasOpened = false
      return () => {
        wasOpened ||= isOpen()
        if (!wasOpened || !sheet.value) return undefined
        const takesFlag = visible in ((sheet.value as { props?: object }).props ?? {})
        return h(sheet.value, takesFlag ? { ...attrs, [visible]: props[visible] } : attrs, slots)
      }
    },
  })
  return place as unknown as Sheet
}
