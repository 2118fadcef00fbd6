import { computed, ref } from 'vue'
import { getDateTime } from '@/domain/dates.ts'
import { dayOfDate, monthDayLabel } from '@/domain/days.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now, today } from '@/shell/time/now.ts'
import { realDay, serverNow } from '@/shell/time/serverClock.ts'
import { useBannerText } from './useBanner.ts'

const momentText = (time: Date) => `${monthDayLabel(dayOfDate(time))} ${getDateTime(time, true)}`

/** Tells whoever has a phone with a wrong date that the doses on show are those of another day. */
export function useDateNotice() {
  const closedOn = ref('')
  const text = useBannerText(
    computed(() =>
      realDay.value && closedOn.value !== today.value
        ? `手机的日期不对，今天其实是${monthDayLabel(realDay.value)}，这里的用药不是今天的`
        : '',
    ),
    // It waits for no hand to rest: whoever ticks off a dose meanwhile does so for another day.
    true,
  )
  const open = () =>
    void $modalOverlay.alert({
      title: '手机的日期不对',
      message: `手机上是 ${momentText(now())}，现在其实是 ${momentText(serverNow())}。<br><p>请在手机的“设置”里找到“日期与时间”，打开自动设置。</p>`,
      confirmButtonText: '知道了',
    })
  return { text, open, close: () => void (closedOn.value = today.value) }
}
