import type { Page } from 'playwright-core'

/** A screen as a guide shows it. */
export interface Scene {
  /** the route on which it begins */
  path: string
  /** of the view, in px */
  height?: number
  /** what is done there first */
  act?: (page: Page) => Promise<unknown>
  /** only this part of the screen */
  clip?: string
  /** no more than this of its height, in px */
  tallest?: number
  /** places that are stored beside the picture: on which things, and where there, in shares of their width and height */
  marks?: [selector: string, x: number, y: number][]
}

type Step = (page: Page) => Promise<unknown>
const tap =
  (selector: string): Step =>
  (page) =>
    page.locator(selector).first().tap()
const button =
  (name: string): Step =>
  (page) =>
    page.getByRole('button', { name }).first().tap()
const text =
  (text: string): Step =>
  (page) =>
    page.getByText(text).first().tap()
const inOrder =
  (...steps: Step[]): Step =>
  async (page) => {
    for (const step of steps) {
      await step(page)
      await page.waitForTimeout(700)
    }
  }
/** On the home screen: the week's news stands over what is to be seen. */
const closeNews = tap('.notice-banner [aria-label^="关闭"]')
const day = (...steps: Step[]): Scene => ({ path: '/remindMeds', act: inOrder(closeNews, ...steps) })
const chooseView = (name: string) => [button('筛选'), text(name), button('确认')]

/** Pictures of the guide pages, by file name. */
export const scenes: Record<string, Scene> = {
  'remind-ways': day(button('添加用药提醒')),
  'remind-form': { path: '/addReminder', act: tap('.van-switch') },
  'remind-kinds': {
    path: '/addReminder',
    act: inOrder(tap('.van-switch'), (page) =>
      page.getByText('提醒与反馈').evaluate((title) => title.scrollIntoView()),
    ),
  },
  'remind-day': day(),
  'remind-revisit': {
    path: '/medicalRecord',
    act: inOrder(tap('.case-item'), tap('[aria-label^="时间线"]'), button('更多记录')),
  },
  'case-list': { path: '/medicalRecord' },
  'case-new': { path: '/medicalRecord', act: button('添加诊籍') },
  'case-details': { path: '/medicalRecord', act: tap('.case-item') },
  'case-timeline': { path: '/medicalRecord', act: inOrder(tap('.case-item'), tap('[aria-label^="时间线"]')) },
  'medicine-chest': { path: '/virtualMedicine' },
  'medicine-add': {
    path: '/addVirtualMedicine',
    // It opens at the name of the medicine.
    act: inOrder(tap('h1'), (page) => page.locator('.screen').evaluate((screen) => screen.scrollTo(0, 0))),
  },
  'medicine-pending': { path: '/virtualMedicine', act: text('待处理') },
  'medicine-new': { path: '/virtualMedicine', act: button('新增药箱') },
  'medicine-shared': { path: '/virtualMedicine', act: text('全家共用药箱') },
  'water-day': day(text('喝水(')),
  'water-settings': { path: '/water' },
  'elder-switch': day(button('筛选')),
  'elder-day': { path: '/elderMode', act: text('晚上') },
}

/** The home screen with its numbered dots, and what they explain. */
export const quickStart: Record<string, Scene> = {
  home: {
    ...day(),
    height: 812,
    marks: [
      ['.add_icon', 0, 1],
      ['.week-strip', 0.85, 0.1],
      ['[aria-label^="筛选"]', 0.5, 1.1],
      ['.remind_row .picture', 1, 1],
      ['.remind_row >> nth=1 >> .dose >> nth=1', 0.1, 0],
      ['.remind_row >> nth=2 >> .more', 0.5, 1],
    ],
  },
  add: { ...day(button('添加用药提醒')), clip: '.add-method' },
  week: { ...day(button('打开日历')), clip: '.calendar-drawer' },
  views: { ...day(button('筛选')), clip: '.screen-box' },
  medicines: { ...day(), clip: '.remind_row >> nth=1' },
  times: { height: 1600, ...day(...chooseView('时间视图（列表）')), clip: '.remind_item', tallest: 400 },
  doses: { ...day(tap('[aria-label$="修改时间"]')), clip: '[role="dialog"]' },
  menu: { ...day(button('更多操作')), clip: '.card-menu' },
}
