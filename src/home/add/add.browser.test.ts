/*
 * Drives the home screen's add flows in a browser: a reminder from a sentence, a dose outside any
 * plan, and the child of the welcome guide. Each test signs in, acts through visible buttons and
 * text boxes or calls the flow itself, and reads the outcome back from the backend, so what is
 * shown and what is stored are checked apart. Failures and delays are armed with failNext and
 * holdNext, which must happen before the click or call that sends the request. The guide test
 * skips the screen and works through the session flags that consumeOnboardGuide reads and writes.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { localStore, sessionFlags } from '@/shell/state/storage.ts'
import { finishDose } from '@/widgets/doses/unfinishedDose.ts'
import { failNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { waitLong } from '../../../tests/setup/longWait.ts'
import { openHome } from '../../../tests/setup/home.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { consumeOnboardGuide } from './onboarding.ts'

/**
 * Taken once on load, so the list that is asked for and the dates that are expected belong to the
 * same day.
 */
const today = dayOfDate(new Date())
/**
 * With a string the whole name must match: '继续' must not find '继续生成', nor '保存' find '确认并保存'. A
 * pattern still matches a part.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const message = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible()
/**
 * Keeps every reminder of that name, so a double save shows up as a second element instead of
 * being hidden.
 */
const stored = async (name: string): Promise<Remind[]> =>
  (await $get('/remind/getRemindList1', { clockDate: today })).data!.filter(({ medicineName }) => medicineName === name)

beforeEach(() => {
  for (const key of ['isGuide', 'isViewSelect'] as const) localStore.set(key, 'true')
})

/**
 * Sign in before this. The name becomes a pattern and may be only a part of the button's text, so
 * characters special to a RegExp would change its meaning.
 */
async function openSheet(name: string): Promise<void> {
  await openHome()
  await button('添加用药提醒').click()
  await button(new RegExp(name)).click()
}

test('sentence and plan stay until the reminder is saved: offline, without the permission to notify, and refused', async () => {
  await signInVisitor()
  const phone = hostedBy('HOM')
  await openSheet('一句话添加')
  await page.getByText(/例如：/).click()
  await expect.element(page.getByRole('textbox', { name: '用药安排' })).toHaveValue('维生素C，一天一次，每次一片，7天')
  await failNext('/remind/addTextRemind', { lost: true })
  await button('继续').click()
  // Waits until the request is over. Without this, the check for the absent message would pass
  // before the reply could have caused it.
  await expect.element(button('继续')).toHaveAttribute('aria-busy', 'false')
  // A lost connection says nothing about the sentence, so it must not be reported as one with too
  // little information.
  await expect.element(page.getByText('信息有点少')).not.toBeInTheDocument()
  await failNext('/remind/addTextRemind', { code: 500, msg: '没有读懂' })
  await button('继续').click()
  // After a refusal that did arrive, the user can go on with the same sentence, without typing it
  // again.
  await button('继续生成').click()

  phone.set({ notifications: 'denied' })
  await button('确认并保存').click()
  await message(/暂无应用通知权限/)
  // Looks inside the dialog, so that a 取消 elsewhere on the screen can't be hit. The plan must
  // outlive this: the next save fills in nothing anew.
  await page.getByRole('dialog', { name: '' }).getByRole('button', { name: '取消' }).click()
  phone.set({ notifications: 'granted' })
  await failNext('/remind/addRemind', { code: 401, msg: '提醒太多了' })
  await button('确认并保存').click()
  await message('提醒太多了')
  // Neither the press without permission nor the refused one may have left a reminder; the single
  // one below comes from the last press.
  expect(await stored('维生素C')).toEqual([])
  await button('确认并保存').click()
  await message('新增成功')
  expect(await stored('维生素C')).toHaveLength(1)
})

test('a reminder that is stored late leaves the next sentence alone', async () => {
  await signInVisitor()
  hostedBy('HOM')
  await openSheet('一句话添加')
  await page.getByText(/例如：/).click()
  await button('继续').click()
  // Armed before the click, or the request would be through already. The reminder stays unsaved
  // until release is called.
  const release = await holdNext('/remind/addRemind')
  await button('确认并保存').click()
  // The editor would store it a second time.
  await expect.element(button('编辑更多设置')).toBeDisabled()
  await button('关闭').click()
  await button(/一句话添加/).click()
  const sentence = page.getByRole('textbox', { name: '用药安排' })
  await sentence.fill('钙片，一天两次')
  // The first plan is stored only now, while the sheet already holds another sentence. Its success
  // may update the list, but must not empty or replace the new text.
  await release()
  await message('新增成功')
  await expect.element(page.getByRole('listitem').filter({ hasText: '维生素C' })).toBeInTheDocument()
  await expect.element(sentence).toHaveValue('钙片，一天两次')
})

test('a dose outside any plan counts as taken, on the day on which it was', async () => {
  await signInRegistered()
  await openSheet('记录临时用药')
  await button('保存').click()
  await message('药物名称不能为空')
  await page.getByRole('textbox', { name: '药名' }).fill('布洛芬')
  await button('保存').click()
  await message('服用剂量不能为空')
  // The button's name is its label followed by the chosen unit; until one is chosen, the word 单位
  // stands there too.
  await button('单位 单位').click()
  await button('粒').click()
  await button('增加').click()
  await button('保存').click()
  await message('新增成功')
  const [record] = await stored('布洛芬')
  // One press of 增加 makes the dose 1, and begin and end on the same day keep the reminder to
  // today.
  expect(record).toMatchObject({
    dose: 1,
    unit: '粒',
    image: 'medicine_3.png',
    remindTime: today,
    remindTimeEnd: today,
    remindWay: '',
  })
  expect(record!.clockList).toHaveLength(1)
  // It was the only one of the day.
  await message('共完成 1 项用药任务')
})

test('a dose outside any plan that was the last of its medicine says so', async () => {
  await signInRegistered()
  // One tablet in stock and one press of 增加: 1 - 1 leaves 0, which brings up the message about
  // running out.
  const medicine = { medicineName: '阿司匹林', medicineCount: 1, medicineThreshold: 0, unit: '片' }
  await $post('/medicine/addMedicine', { category: '', expirationDate: '', ...medicine } as never)
  await openSheet('记录临时用药')
  // A part of the name is enough for the chest to suggest the medicine.
  await page.getByRole('textbox', { name: '药名' }).fill('阿司')
  await button(/来自药箱/).click()
  await button('增加').click()
  await button('保存').click()
  await message('「阿司匹林」已用完，记得补充')
})

test('a dose outside any plan whose tick is refused is ticked off later, and says nothing of another refusal', async () => {
  await signInRegistered()
  await openSheet('记录临时用药')
  await page.getByRole('textbox', { name: '药名' }).fill('布洛芬')
  await button('增加').click()
  // Two refusals: one for the tick that follows the save, one for the finishDose call below. The
  // third attempt goes through.
  await failNext('/remind/clockIn', { code: 1005, times: 2 })
  await button('保存').click()
  await message('新增成功')
  // Changes only `at`; the rest stays as the save left it, so the retry concerns the same dose.
  localStore.writeJson('unfinishedDose', { ...localStore.readJson('unfinishedDose')!, at: 0 })
  expect(await finishDose()).toBe(false)
  // Lets Vue render a message if there is one; query() looks once and does not wait.
  await nextTick()
  expect(page.getByText('操作失败，请重试').query()).toBeNull()
  // Coming back online sets off the next attempt, with no refusals left.
  window.dispatchEvent(new Event('online'))
  await message('共完成 1 项用药任务')
})

test('a dose outside any plan that is being saved keeps its sheet, and is still there when that fails', async () => {
  await signInRegistered()
  await openSheet('记录临时用药')
  const name = page.getByRole('textbox', { name: '药名' })
  await name.fill('布洛芬')
  await button('增加').click()
  const release = await holdNext('/remind/addRemind', { code: 401, msg: '稍后再试' })
  await button('保存').click()
  await button('取消').click()
  await message('正在保存，请稍候')
  // Before the long wait 取消 only asks for patience; after it, the sheet may close although the
  // reply is still out.
  waitLong()
  await button('取消').click()
  await expect.element(name).not.toBeInTheDocument()
  await button('添加用药提醒').click()
  await button(/记录临时用药/).click()
  // The draft outlives the closed sheet, since the save may yet fail, as it does on release.
  await expect.element(name).toHaveValue('布洛芬')
  await release()
  await message('稍后再试')
  await expect.element(name).toHaveValue('布洛芬')
})

test('another name than that of the medicine from the chest has its stock, and neither its unit, expiry nor remark', async () => {
  await signInRegistered()
  const medicine = {
    medicineName: '氯雷他定片',
    medicineCount: 15,
    expirationDate: '2030-01-01',
    remark: '睡前',
    image: 'medicine_4.png',
  }
  await $post('/medicine/addMedicine', {
    ...medicine,
    unit: '片',
    medicineThreshold: 3,
    category: '',
    medicineChestId: 0,
    picture: '',
    thumbnail: '',
  })
  await openSheet('记录临时用药')
  const name = page.getByRole('textbox', { name: '药名' })
  // It is counted in tablets, also where its name was typed in full.
  await name.fill('氯雷他定片')
  await expect.element(button('单位 片')).toBeVisible()
  // Shortened again to bring up the suggestion, because picking it is what ties the sheet to the
  // medicine of the chest.
  await name.fill('氯雷')
  await button(/来自药箱/).click()
  await expect
    .element(button('药品图标').getByRole('presentation'))
    .toHaveAttribute('src', expect.stringMatching(/medicine_4/))
  await expect.element(button('单位 片')).toBeVisible()
  // Renaming after the pick drops the unit and the picture that came with the medicine.
  await name.fill('西替利嗪')
  await expect.element(button('单位 单位')).toBeVisible()
  await expect
    .element(button('药品图标').getByRole('presentation'))
    .toHaveAttribute('src', expect.stringMatching(/medicine_2/))
  await button('增加').click()
  await button('保存').click()
  await message('新增成功')
  const [record] = await stored('西替利嗪')
  // The stock is carried over and the dose taken off: 15 - 1 = 14. The threshold is 2, not the 3
  // of the chest; textPlan.test.ts expects the same 2 for a new medicine with a stock of 15.
  expect(record).toMatchObject({ medicineCount: 14, medicineThreshold: 2 })
  // Checked apart from the expiry date: a single negated match on both would pass as soon as one
  // of them differed.
  expect(record).not.toMatchObject({ remark: '睡前' })
  expect(record).not.toMatchObject({ expirationDate: '2030-01-01' })

  // Another medicine of the chest keeps its own.
  await button('添加用药提醒').click()
  await button(/记录临时用药/).click()
  await name.fill('氯雷')
  await button(/氯雷他定片.*来自药箱/).click()
  await name.fill('西替利嗪')
  await button('增加').click()
  await button('保存').click()
  // Polls the backend, as the message of the first save could be mistaken for that of the second.
  // 西替利嗪 had 14 left, so this dose makes 13, and both of its reminders show it.
  await vi.waitFor(async () =>
    expect((await stored('西替利嗪')).map(({ medicineCount }) => medicineCount)).toEqual([13, 13]),
  )
})

test('the child of the guide is added once, and not while there may be one already', async () => {
  await signInVisitor()
  const children = async () => (await $get('/remind/takeUserList')).data!.filter(({ nickName }) => nickName === '孩子')
  const choose = async (scene: string) => {
    // The flag has to be set anew each time, because consumeOnboardGuide removes it when it takes
    // up the scene.
    sessionFlags.set('onboardScene', scene)
    await consumeOnboardGuide()
  }
  // With the members unread, a child could exist already, so none is added.
  await failNext('/remind/takeUserList', { status: 500 })
  await choose('2')
  expect(await children()).toEqual([])

  // The backend adds the child but the reply is lost. addChild then reads the members again and
  // finds the id by nickname.
  await failNext('/remind/addTakeUser', { lost: true, done: true })
  await choose('2')
  const [child] = await children()
  expect(sessionFlags.get('onboardChildId')).toBe(String(child!.id))
  // Nobody has asked for it: no failure is told.
  expect(document.querySelector('.toast')).toBeNull()
  // An id that no member has: the child is found by its nickname and the flag corrected, instead
  // of a second child being added.
  sessionFlags.set('onboardChildId', '1')
  await choose('2')
  expect(await children()).toHaveLength(1)
  expect(sessionFlags.get('onboardChildId')).toBe(String(child!.id))

  // Scene 3 is neither of the two handled here, so the function returns before removing the flag
  // and leaves it for its own screen.
  await choose('3')
  expect(sessionFlags.get('onboardScene')).toBe('3')
})

test('a dose outside any plan is that of the person who was chosen', async () => {
  await signInRegistered({ family: true })
  await openSheet('记录临时用药')
  await page.getByRole('textbox', { name: '药名' }).fill('布洛芬')
  await button('增加').click()
  await button(/^用药人/).click()
  await button(/^小宝/).click()
  await button('保存').click()
  await message('新增成功')
  const child = (await $get('/remind/takeUserList')).data!.find(({ nickName }) => nickName === '小宝')!
  const [record] = await stored('布洛芬')
  // Compared as strings, so that a number and its text count as the same id.
  expect(String(record!.takeUser)).toBe(String(child.id))
})
