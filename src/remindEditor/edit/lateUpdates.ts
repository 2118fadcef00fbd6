import type { Remind } from '@/contract/remind.ts'
import { doubtLasts, lookLater } from '@/shell/backend/findLate.ts'
import { $read, postUnseen } from '@/shell/backend/http.ts'
import type { Saved } from '@/shell/phoneEntries/entries.ts'
import { recordChange } from '@/shell/records/takeTimeHistory.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { isCounted } from '../form/remindForm.ts'
import { isStoredIn, updateOf } from './updateOf.ts'
import type { Update } from './updateOf.ts'

/**
 * The backend may carry out an update that it has not answered after its user has saved the reminder once more: without a
 * word he would get back what he has corrected.
 */

let unanswered: { update: Update; since: number }[] = []
/** of each reminder the last one that is stored */
const latest = new Map<Update['id'], Update>()

/** Called with what has become of an update. `before`: the reminder of which it was made. */
export function followUpdate(update: Update, before: Remind, saved: Saved): void {
  unanswered = unanswered.filter(({ since }) => Date.now() - since < doubtLasts)
  if (saved === 'unknown') unanswered.push({ update, since: Date.now() })
  if (saved !== 'stored') return
  latest.set(update.id, update)
  const earlier = unanswered.filter((each) => each.update.id === update.id).map((each) => each.update)
  if (earlier.length) lookLater(() => restoreLatest(earlier, before))
}

async function restoreLatest(earlier: Update[], before: Remind): Promise<void> {
  const remind = await $read('/remind/findRemind', { remindId: before.id }, { isUnseen: true })
  if (!remind) return
  // The phone may have followed it meanwhile.
  const { calendarId, localhostId, medicineCount } = remind
  const holds = (update: Update) => isStoredIn(remind, { ...update, calendarId, localhostId }, before)
  const wanted = latest.get(before.id)!
  const late = holds(wanted) ? undefined : earlier.find(holds)
  if (!late) return
  // Somebody may have ended or paused it since.
  const body = {
    ...updateOf(remind, wanted, late),
    calendarId: wanted.calendarId,
    localhostId: wanted.localhostId,
    ...(!isCounted(wanted.medicineCount, before.medicineCount) && { medicineCount }),
  }
  if (!(await postUnseen('/remind/updateRemind', body))) return
  tellScreens('reminders', 'chest')
  await recordChange(before.id, late.takeTime, wanted.takeTime)
}
