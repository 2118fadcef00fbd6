/*
 * Mounts the grid of reminder cards in a browser and checks which cards are in sight as doses are
 * taken, plans are paused or the day changes. Cards come from `cardOf`, which passes a small plan
 * through the real `dayCard`. `show` keeps them in refs that a host component hands to the grid. A
 * test then either taps, which runs the mocked `clockIn`, or replaces the refs itself as if news
 * had come from elsewhere, and reads the page again.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, nextTick, shallowRef } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { dayCard } from '@/domain/daySchedule.ts'
import type { DayCard, ShownCard } from '@/domain/daySchedule.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import type { CardHost } from '../doses/useDoses.ts'
import IndexGrid from './IndexGrid.vue'

const today = dayOfDate(new Date())

/**
 * `taken` holds the clock times that have a record on `day`: with `['08:00']` the dose of 20:00 is
 * still open, with `[]` both are.
 */
function cardOf(id: number, taken: string[], fields: Partial<Remind> = {}, day = today): ShownCard {
  const clockList = taken.map((clockTime) => ({
    id: 1,
    remindId: id,
    clockDate: day,
    clockTime,
    createTime: `${day} ${clockTime}:00`,
  }))
  const remind = {
    id,
    medicineName: `药品${id}`,
    takeTime: '08:00;20:00',
    dose: '1',
    unit: '片',
    remindTime: '2025-01-06',
    clockList,
    ...fields,
  }
  return dayCard(remind as Remind, day)!
}

const paused = { remindPauseRecordList: [{ createTime: `${today} 00:00:00` }], isPause: '1' as const }
const all = ['08:00', '20:00']
const item = (id: number) => page.getByRole('listitem').filter({ hasText: `药品${id}` })
/**
 * Asks at once and does not wait. A role query passes over hidden elements, so a folded card is
 * absent here. The ids come in the order 1, 2, 3, wherever the cards stand on the page.
 */
const visible = () => [1, 2, 3].filter((id) => item(id).query())
const dose = (id: number, time: string | RegExp) => item(id).getByRole('checkbox', { name: time })
const fold = (name: string) => page.getByRole('button', { name })

/** A host that stores a dose as soon as it is tapped. */
async function show(first: ShownCard[], currenTime = today) {
  // Shallow refs notice only a new value, so cards are always replaced as a whole array and never
  // changed in place.
  const cards = shallowRef(first)
  const day = shallowRef(currenTime)
  const celebrating = shallowRef<readonly number[]>([])
  const isQuiet = shallowRef(true)
  // Rebuilds the tapped card with its old times and the new one. It gets no extra `fields` and the
  // day `today`, so a paused or ended card would lose that state here.
  const clockIn = vi.fn(async ({ id }: DayCard, slot: { storedTime: string }) => {
    cards.value = cards.value.map((card) =>
      card.id === id
        ? cardOf(id, [...(card.clockList ?? []).map(({ clockTime }) => clockTime), slot.storedTime])
        : card,
    )
    // Reads the card just rebuilt, so this must follow the replacement above: `['08:00']` plus
    // 20:00 leaves no open slot, and the id joins `celebrating` as the latest.
    if (cards.value.find((card) => card.id === id)!.takeTimeList.every(({ isSelect }) => isSelect))
      celebrating.value = [...celebrating.value, id]
    return true
  })
  const doses: CardHost = {
    clocking: shallowRef([]),
    isQuiet,
    celebrating,
    clockIn,
    makesUpSingly: false,
    clockAnimateEnd: (id) => (celebrating.value = celebrating.value.filter((other) => other !== id)),
    addRemindFeedback: async (card, slot) => void (slot && (await clockIn(card, slot))),
    changeTime() {},
    choiceButton() {},
  }
  // The render function reads the refs, so replacing the cards or the day draws the grid again.
  const Host = defineComponent(
    () => () => h(IndexGrid, { doses, remindList: cards.value, currenTime: day.value, loginUser: 1 }),
  )
  await render(Host)
  return { cards, day, clockIn, isQuiet }
}

test('done cards fold away, and the fold stays when the last one follows', async () => {
  await show([cardOf(1, ['08:00']), cardOf(2, all), cardOf(3, ['20:00'])])
  expect(visible()).toEqual([1, 3])
  await expect.element(page.getByText('共完成 1 项用药任务')).toBeVisible()

  await dose(1, '20:00').click()
  await expect.element(page.getByText('这个药今天都吃了')).toBeInTheDocument()
  expect(page.getByText('今日用药完成！').query()).toBeNull()
  await expect.element(page.getByText('共完成 2 项用药任务')).toBeVisible()
  // Card 1 is done by now but still celebrates, which keeps it in sight.
  expect(visible()).toEqual([1, 3])
  await dose(3, '08:00').click()
  await expect.element(item(3).getByText('今日用药完成！')).toBeInTheDocument()
  await expect.element(page.getByText('共完成 3 项用药任务')).toBeVisible()
  // Polled, because card 1 leaves only when its celebration ends. Card 3 completed the day while
  // the fold was closed, so it alone stays.
  await expect.poll(visible).toEqual([3])

  await fold('已完成用药').click()
  expect(visible()).toEqual([1, 2, 3])
  // The button that was pressed gives way to its counterpart, and the focus has to pass over with
  // it.
  await expect.element(fold('收起卡片')).toHaveFocus()
  await fold('收起卡片').click()
  expect(visible()).toEqual([3])
  await expect.element(fold('已完成用药')).toHaveFocus()
})

test('a card that somebody else finishes stays until the hand rests: the next button would come under it', async () => {
  const { cards, isQuiet } = await show([cardOf(1, []), cardOf(2, []), cardOf(3, all)])
  isQuiet.value = false
  // Lets the grid note that cards 1 and 2 are open while the hand is at work. Without this tick
  // card 1 would already be done when that is noted.
  await nextTick()
  cards.value = [cardOf(1, all), cardOf(2, []), cardOf(3, all)]
  await nextTick()
  expect(visible()).toEqual([1, 2])
  // Taken back there, and taken again.
  cards.value = [cardOf(1, all), cardOf(2, []), cardOf(3, ['08:00'])]
  // Card 3 must be seen open for one tick. Otherwise both changes would merge into none, and it
  // would stay folded.
  await nextTick()
  cards.value = [cardOf(1, all), cardOf(2, []), cardOf(3, all)]
  await nextTick()
  expect(visible()).toEqual([1, 2, 3])
  isQuiet.value = true
  await expect.poll(visible).toEqual([2])
})

test('a day on which everything is taken shows all of it, whichever day was shown before', async () => {
  const { cards, day } = await show([cardOf(1, all), cardOf(2, [])])
  expect(visible()).toEqual([2])
  // Day and cards change in the same tick, so the complete list arrives together with another day
  // and is not taken for a day completed just now.
  day.value = addDays(today, -1)
  cards.value = [cardOf(1, all, {}, day.value), cardOf(2, all, {}, day.value)]
  await nextTick()
  expect(visible()).toEqual([1, 2])
  await expect.element(fold('已完成用药')).not.toBeInTheDocument()
})

test('paused cards count as done, ended ones never fold', async () => {
  await show([cardOf(1, []), cardOf(2, [], paused), cardOf(3, all, { isCutOff: 1 })])
  // Card 2 is paused and folds although no dose is taken. Card 3 is ended, so it stays in sight
  // with all its doses taken and is not counted.
  expect(visible()).toEqual([1, 3])
  await expect.element(item(3).getByText('(已完成)')).toBeVisible()
  await expect.element(page.getByText('共 1 项')).toBeVisible()
  await fold('已完成和停服的用药').click()
  await expect.element(item(2).getByText('(停服中)')).toBeVisible()
})

test('the button of a card takes the dose that the card marks', async () => {
  // At 19:20 the dose of 20:00 is 40 minutes ahead and that of 08:00 long past. Card 1 marks 20:00
  // although both are open; card 2 has only 08:00 left.
  setClock(`${today}T19:20`)
  const { clockIn } = await show([cardOf(1, []), cardOf(2, ['20:00'])])
  const marked = () => [...document.querySelectorAll('.dose.next')].map((element) => element.textContent?.trim())
  expect(marked()).toEqual(['20:00', '08:00'])
  await expect.element(dose(2, /^08:00.*已过时间/)).toBeVisible()
  await expect.element(item(1).getByRole('button', { name: '打卡 20:00' })).not.toHaveClass('main-button')
  await expect.element(item(2).getByRole('button', { name: '打卡 08:00' })).toHaveClass('main-button')
  await item(1).getByRole('button', { name: '打卡' }).click()
  expect(clockIn.mock.calls.map(([, { storedTime }]) => storedTime)).toEqual(['20:00'])
  await expect.poll(marked).toEqual(['08:00', '08:00'])
})

test('a long day is drawn piece by piece, as far as its user goes', async () => {
  await show(Array.from({ length: 90 }, (_, at) => cardOf(at + 100, [])))
  await expect.element(page.getByText('药品100', { exact: true })).toBeVisible()
  // The check below would pass at once on a page that is still drawing, so drawing first gets time
  // to go too far.
  await new Promise((resolve) => setTimeout(resolve, 300))
  const last = page.getByText('药品189', { exact: true })
  await expect.element(last).not.toBeInTheDocument()
  await expect
    .poll(() => {
      // Scrolls on each try, because every piece drawn makes the page longer and moves its end
      // away.
      window.scrollTo(0, document.body.scrollHeight)
      return last.query()
    })
    .not.toBeNull()
})
