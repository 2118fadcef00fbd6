import type { Remind } from '@/contract/remind.ts'
import { today } from '@/shell/time/now.ts'
import { goBack, router } from '@/shell/navigation/router.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import type { DoseDay } from '@/widgets/doses/doseDay.ts'
import { useDoseRecords } from '@/widgets/doses/useDoseRecords.ts'
import { useReminderActions } from '@/widgets/doses/useReminderActions.ts'
import type { MenuEntry, Rights } from './rights.ts'

/** Resolves when the screen before this one shows. Whoever has left the page meanwhile stays where he is. */
async function leave(): Promise<void> {
  if (router.currentRoute.value.path !== '/remindDetails') return
  await new Promise<void>((resolve) => {
    const stop = router.afterEach(() => {
      stop()
      resolve()
    })
    goBack()
  })
}

/** What the menu of the page does. One thing at a time: a second pause would resume what the first one has just paused. */
export function useMenuActions(day: Pick<DoseDay, 'changeRemind' | 'readAgain'>, openCase: () => void) {
  const whole: DoseDay = { ...day, currenTime: today, cardsOf: () => [] }
  const words = { resume: '继续用药', pause: '暂停用药', ended: '已停服~' }
  const onChanged = () => tellScreens('reminders', 'chest')
  const actions = useReminderActions(whole, useDoseRecords(whole), onChanged, { ...words, onGone: leave })

  let isBusy = false
  return async function pick(entry: MenuEntry, remind: Remind, { isMember }: Rights): Promise<void> {
    if (entry === 'case') return openCase()
    const method = {
      edit: actions.editReminder,
      copy: actions.copyReminder,
      delete: isMember ? actions.logoutReminder : actions.deleteReminder,
      pause: actions.pauseReminder,
      end: actions.clostStop,
    }[entry]
    if (isBusy) return
    isBusy = true
    try {
      await method?.(remind)
    } finally {
      isBusy = false
    }
  }
}
