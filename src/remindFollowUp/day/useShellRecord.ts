import { onBeforeUnmount, onDeactivated, watch } from 'vue'
import type { Ref } from 'vue'
import type { DayCard } from '@/domain/daySchedule.ts'
import { installCallback } from '@/shell/phone/nativeCallbacks.ts'
import { doTnucleicAcid } from '@/shell/backend/usage.ts'
import { writeNote } from '@/widgets/editor/index.ts'

/** The shell may ask for a note about a medicine: from each `visit` to the end of it, the person's reminders can be mentioned there. */
export function useShellRecord(remindList: Readonly<Ref<readonly DayCard[]>>, visit: () => number): void {
  function record(medicine?: string): void {
    void writeNote({ place: 'home', remindList: remindList.value, reminderId: idOf(medicine) })
    doTnucleicAcid('立即记录')
  }
  let before: ReturnType<typeof installCallback<'record'>>
  function end(): void {
    if (before) installCallback('record', before)
    before = undefined
  }
  watch(visit, () => (before ??= installCallback('record', record)), { immediate: true })
  onDeactivated(end)
  onBeforeUnmount(end)
}

function idOf(medicine?: string): number | undefined {
  try {
    return Number((JSON.parse(medicine ?? '') as { id?: unknown }).id) || undefined
  } catch {
    return undefined
  }
}
