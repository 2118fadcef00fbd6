/*
 * Chooses the mascot's line and pose for each occasion and writes them into the `state` it was
 * given, which the screen shows. The backend's lines have to be read first: until then their
 * occasions find nothing, and the text stays as it was. A greeting, a dose or a tap sets a
 * movement, and the end of that movement comes back here and leads on to the next line. What has
 * to outlast a restart, such as the day last begun and the places of lines already shown, lies in
 * `localStore`.
 */
import { isSuccess } from '@/contract/core.ts'
import type { MascotText } from '@/contract/mascot.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import { dayOf } from '@/domain/days.ts'
import { allTaken } from '@/domain/doseClock.ts'
import { $get, $read } from '@/shell/backend/http.ts'
import { now, today } from '@/shell/time/now.ts'
import { localStore, sessionFlags } from '@/shell/state/storage.ts'
import type { DoseChange } from '@/widgets/doses/doseDay.ts'
import { clockFacts, isFinished, isLowStock } from './clockFacts.ts'
import { dailyText, pickHealingText, randomOf } from './dailyText.ts'
import { clockPraiseTexts } from './texts.ts'
import type { MascotHooks, MascotState } from './useMascot.ts'

/** Occasions of the backend's lines. */
const occasions = { daily: 0, added: 1, allTaken: 3, touched: 6, madeUp: 7, allMadeUp: 8 }

/** How long a line stays after its movement, in ms. */
const pause = 3000
/** `medicineResource` of a medicine that lies in a chest which another account shares. */
const sharedChest = 4

export type Talk = ReturnType<typeof createTalk>

const ignore = () => {}

/** What the mascot says when, and how it moves with it. */
export function createTalk(state: MascotState, { day, onGreeted, onFirstShowing }: MascotHooks) {
  let ipWriteList: MascotText[] = []
  /** The line after a dose stays, with the last pose, until there is a new occasion. */
  let clockWriteHold = false
  let lastPraise: string | undefined

  const linesOf = (occasion: number) =>
    ipWriteList.filter(({ type }) => type === occasion).map(({ content }) => content)

  // Without a line the old text stays; the pose may have changed all the same.
  function say(line: string | undefined): void {
    if (line) state.text = withName(line)
  }

  async function getCurrentUserInfo(): Promise<void> {
    const reply = await $get('/remind/getCurrentUserT', {}, { isUnseen: true })
    if (isSuccess(reply)) state.isFirstDownLoad = dayOf(reply.data?.createTime) === today.value
    // Decided before `rotatingLine` stores today under `currenTime`; after that the day no longer
    // looks new.
    const isFirst = localStore.get('currenTime') !== today.value && !isTourRunning()
    state.isGreet = isFirst
    // Called ahead of the lines, so a failure to read those does not prevent it.
    if (isFirst) onFirstShowing()
    await readLines()
    if (isFirst) return sayRotating()
    // A day that began with the tour has begun: the greeting does not follow it.
    rotatingLine()
    sayDaily()
  }

  async function readLines(): Promise<void> {
    const lines = await $read('/remind/ip/writing', {}, { isUnseen: true })
    state.isLoadingText = Boolean(lines)
    // A read without a result keeps the earlier lines, though `isLoadingText` is false then. An
    // empty list counts as read.
    if (lines) ipWriteList = lines
  }

  /** The backend's line of the day: each day has the next one. */
  function rotatingLine(): string | undefined {
    const lines = linesOf(occasions.daily)
    // Nothing is stored here, so the day still counts as new once there are lines.
    if (!lines.length) return undefined
    // Without a stored place the start is random, and an unreadable one counts as 0.
    const before = Number(localStore.get('randomIndex') ?? Math.floor(Math.random() * lines.length)) || 0
    if (localStore.get('currenTime') === today.value) return lines[before % lines.length]
    const index = (before + 1) % lines.length
    localStore.set('randomIndex', String(index))
    localStore.set('currenTime', today.value)
    return lines[index]
  }

  function sayRotating(): void {
    // Called even if an added reminder takes precedence, because it also marks the day as begun.
    const line = rotatingLine()
    if (!sayAdded()) begin('idle', line)
  }

  function sayDaily(): void {
    clockWriteHold = false
    if (!sayAdded()) begin('idle', dailyText(now(), healing))
  }

  function begin(movement: MascotState['movement'], line: string | undefined): void {
    state.movement = movement
    say(line)
  }

  // Storing the choice gives the same encouragement however often the sentence of the day is said.
  function healing(date: string): number {
    const { index, memory } = pickHealingText(date, localStore.readJson('homeHealingWeek') ?? [])
    localStore.writeJson('homeHealingWeek', [...memory])
    return index
  }

  /** A reminder was just added: that comes before everything else, once. */
  function sayAdded(): boolean {
    const added = localStore.readJson('ipParams')
    if (!added) return false
    // Removed before a line is looked for, so the reminder is used up even where none fits.
    localStore.remove('ipParams')
    clockWriteHold = false
    const isForOther = (line: string) => line.includes('{relationName}')
    const lines = linesOf(occasions.added)
    // Lines with the placeholder are kept from the user's own reminders, where there is no name to
    // fill in.
    const line = added.isOneself
      ? randomOf(lines.filter((each) => !isForOther(each)))
      : lines.find(isForOther)?.replaceAll('{relationName}', added.relationName)
    begin('record', line)
    return true
  }

  /** Doses were taken. */
  function praise({ rows, day: clockedDay }: DoseChange): void {
    const cards = day.cardsOf(clockedDay)
    const isMakeup = clockedDay < today.value
    // Of yesterday's, ticked off after midnight, nothing may be known.
    const isDone = cards.length > 0 && cards.every(allTaken)
    // Only a dose of today with others still open gets a praise from `texts.ts`; the rest use the
    // backend's lines.
    begin(isDone ? 'done' : 'taken', isDone || isMakeup ? randomOf(linesOf(occasionOf(isMakeup, isDone))) : newPraise())
    // The facts concern a single medicine, so several doses taken as one get none.
    const card = rows.length === 1 ? cards.find(({ id }) => id === rows[0]!.card.id) : undefined
    if (!card) return
    // Set before the call, which checks it again after waiting for the stock.
    clockWriteHold = true
    // Not waited for: the praise already stands, and a failed request only leaves out the fact.
    void appendClockFact(card).catch(ignore)
  }

  const occasionOf = (isMakeup: boolean, isDone: boolean): number => {
    if (!isMakeup) return occasions.allTaken
    return isDone ? occasions.allMadeUp : occasions.madeUp
  }

  // Leaves out the previous praise, so the same one does not come twice running.
  const newPraise = () => (lastPraise = randomOf(clockPraiseTexts.filter((text) => text !== lastPraise)))

  async function appendClockFact(card: DayCard): Promise<void> {
    // Kept for comparison: if another line has appeared during the request, the fact must not be
    // attached to it.
    const praised = state.text
    // A finished course needs no look at the stock, so the request is skipped.
    const fact = clockFacts(card, today.value, !isFinished(card, today.value) && (await hasLowStock(card)))
    if (fact && clockWriteHold && state.text === praised) state.text = `${praised} ${fact}`
  }

  async function hasLowStock({ medicineId, medicineResource, dose }: DayCard): Promise<boolean> {
    if (!medicineId) return false
    const isShared = Number(medicineResource) === sharedChest
    const path = isShared ? '/medicine/findShareMedicineById' : '/medicine/findById'
    const medicine = await $read(path, { id: medicineId }, { isUnseen: true })
    return medicine ? isLowStock(medicine, dose) : false
  }

  // The larger one reacts at any time, the header only when idle, so a tap there cannot interrupt
  // a pose or wipe the line after a dose.
  function toggleMascot(isLarge: boolean): void {
    if (isLarge) state.isGreet = true
    else if (state.movement !== 'idle') return
    if (isLarge || day.cardsOf(day.currenTime.value).length) state.movement = 'greet'
    say(randomOf(linesOf(occasions.touched)))
  }

  function handleComplete(): void {
    if (!clockWriteHold) window.setTimeout(sayDaily, pause)
  }

  function onHandleComplete(): void {
    onGreeted()
    state.isGreet = false
    // `greet` comes from a tap and leads to the sentence of the day. After the first greeting of a
    // day the rotating line is said again; its place does not advance, as the day is already
    // stored.
    if (state.movement === 'greet') sayDaily()
    else sayRotating()
  }

  return { getCurrentUserInfo, praise, sayDaily, toggleMascot, handleComplete, onHandleComplete }
}

/**
 * While this holds, `getCurrentUserInfo` shows no greeting, even on a new day.
 */
const isTourRunning = () =>
  Boolean(sessionFlags.get('selfRemindGuideStep')) || ['0', '2'].includes(sessionFlags.get('onboardScene') ?? '')

/** A visitor has no name yet: then the line goes without one. */
function withName(line: string): string {
  const name = localStore.known('userName')
  // The comma after the placeholder goes too: "{username}，你好" becomes "你好".
  return name ? line.replace('{username}', name) : line.replace(/\{username\}[，,]?/, '')
}
