import { computed, ref, watch } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { lateBy, latenessText } from '@/domain/lateness.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { minute, today } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { settle } from '@/widgets/doses/quietHand.ts'
import { useBannerText } from './useBanner.ts'

/** Tells a traveller that his reminders don't come at the hours that he sees, until he closes it for this difference. */
export function useTimeNotice(reminds: () => readonly Remind[]) {
  const closed = ref(localStore.get('timeNoticeClosed'))
  const late = computed(() =>
    minute.value
      ? lateBy(tzAdapterState.getState(), reminds(), tzAdapterState.getDeltaMin(), today.value, accountId())
      : 0,
  )
  const text = useBannerText(
    computed(() =>
      late.value && String(late.value) !== closed.value
        ? `提醒和当地时间对不上，可能${latenessText(late.value)}，点这里调整`
        : '',
    ),
  )

  function remember(difference: string): void {
    closed.value = difference
    localStore.set('timeNoticeClosed', difference)
  }
  // The next journey may lead to the same place.
  watch(
    () => late.value === 0 && reminds().length > 0,
    (isRight) => isRight && closed.value && remember(''),
  )
  function close(): void {
    remember(String(late.value))
    settle()
  }
  return { text, close, open: () => void $routPush('/tzAdapter') }
}
