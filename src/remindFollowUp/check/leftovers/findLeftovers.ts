import { isYes } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { Remind } from '@/contract/remind.ts'
import { getDateTime } from '@/domain/dates.ts'
import { isReminding, localIdList, ownLocalIds, remindsHere } from '@/domain/remindPhone.ts'
import type { ThisPhone } from '@/domain/remindPhone.ts'
import type { HeldReminder } from '@/shell/phone/nativeAnswers.ts'

/** Where the phone's own reminders and the records differ. */

export interface Leftover {
  /** "orphan": in the phone, wanted by no record; "legacy": made by an earlier version; "missing": wanted, not in the phone */
  kind: 'orphan' | 'legacy' | 'missing'
  localhostId: string
  name: string
  tip: string
  /** whose it is, if anybody's */
  owner?: Remind | 'water'
}

interface Expected {
  id: string
  name: string
  owner: Remind | 'water'
}

export interface Held {
  reminds: readonly Remind[]
  drink: Drink | null
  list: readonly HeldReminder[]
  phone: ThisPhone
  /** under which ids this phone should hold a reminder */
  idsOf: (remind: Remind) => string[]
  /** what the phone holds for other reasons */
  others: readonly string[]
}

function waterOf(drink: Drink | null): Expected[] {
  if (!drink?.remindWay?.split(';').includes('3')) return []
  return localIdList(drink.localhostId).map((id) => ({ id, name: '多喝水，有益健康~', owner: 'water' }))
}

/** iOS names each with its time: there it has none of its own. */
function expectedOf(remind: Remind, { idsOf, phone }: Held): Expected[] {
  const times = remind.takeTime.split(';')
  const nameAt = (place: number) =>
    phone.shell === 'IOS' ? `${remind.medicineName} ${times[place] ?? ''}` : remind.medicineName
  return idsOf(remind).map((id, place) => ({ id, name: nameAt(place), owner: remind }))
}

/** "：08:05" */
function phoneTime({ triggerTime, hour, minute }: HeldReminder): string {
  if (triggerTime) return `：${getDateTime(triggerTime, true)}`
  return hour == null || minute == null ? '' : `：${hour}:${String(Number(minute)).padStart(2, '0')}`
}

export function findLeftovers(held: Held): Leftover[] {
  const { reminds, drink, list, phone, others } = held
  const own = reminds.filter((remind) => remindsHere(remind, phone.account))
  const expected = [
    ...waterOf(drink),
    ...own.filter((remind) => isReminding(remind, phone.today)).flatMap((remind) => expectedOf(remind, held)),
  ]
  const paused = own.filter(({ isPause }) => isYes(isPause))
  const pausedName = (id: string) =>
    paused.find(({ localhostId }) => ownLocalIds(localhostId, phone.shell).includes(id))?.medicineName

  const found = list.flatMap((entry): Leftover[] => {
    const { id } = entry
    const wanted = expected.find((each) => each.id === id)
    const isLegacy = String(entry.legacyBatch) === 'true'
    if (!isLegacy && (wanted || others.includes(id))) return []
    const name = (isLegacy && wanted?.name) || pausedName(id) || entry.title || entry.name || '本地提醒'
    const row = { localhostId: id, name: name + phoneTime(entry), owner: wanted?.owner }
    if (isLegacy) return [{ ...row, kind: 'legacy', tip: '(1.2.5 批量登记的本地提醒)' }]
    const tip = pausedName(id) ? '(已暂停，手机上仍会响)' : '(没有对应的用药记录，可能重复提醒)'
    return [{ ...row, kind: 'orphan', tip }]
  })
  const seen = new Set(list.map(({ id }) => id))
  const missing = expected
    .filter(({ id }) => !seen.has(id))
    .map(({ id, name, owner }) => ({
      kind: 'missing' as const,
      localhostId: id,
      name,
      owner,
      tip: '(手机上找不到，到点不会响)',
    }))
  return [...found, ...missing]
}

/** The water settings without one of their native ids. Without any the app no longer reminds. */
export function withoutId({ remindWay, localhostId }: Drink, id: string): Pick<Drink, 'remindWay' | 'localhostId'> {
  const left = localIdList(localhostId).filter((each) => each !== id)
  return { remindWay: left.length ? remindWay : remindWay.replace('3', ''), localhostId: left.join(';') }
}
