/*
 * Runs the whole app in a browser and drives the course pages by taps and typed text, then
 * compares what the page shows, what the backend has stored and which entries the hosted phone
 * holds. Tests enter through begin, which leaves a new course open on the settings page, or
 * through openStored, which completes that course and opens it again. Both rest on start, which
 * empties the shared draft and signs in. Stages reach the draft through wait instead of the form,
 * so wait may run only after start has found the person. Where a request is to fail or hang, that
 * is arranged just before the tap that sends it.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h } from 'vue'
import type { ShellName } from '@/contract/native.ts'
import type { NewMedicineForm } from '@/contract/medicine.ts'
import type { RemindBody, TreatmentCourse } from '@/contract/remind.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { settleEntries } from '@/shell/phoneEntries/settleEntries.ts'
import App from '@/shell/root/App.vue'
import { $routPush, installRoutes, router } from '@/shell/navigation/router.ts'
import { putStage, resetTreatmentDraft, treatmentDraft } from '@/widgets/course/treatmentDraft.ts'
import type { CourseDraft, StageDraft } from '@/domain/courseDraft.ts'
import { failNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import AddReminder from '../AddReminder.vue'
import CreateTreatment from './CreateTreatment.vue'
import TreatmentSettings from './TreatmentSettings.vue'

/**
 * A neighbouring page is only a heading with its own name, so shows('remindMeds') can tell that it
 * is on the screen.
 */
const other = (name: string) => defineComponent({ name, render: () => h('main', h('h1', name)) })
// The router is one shared object, so the routes are installed once for the whole run. The course
// pages and the stage form are the real components, because the tests walk between them.
beforeAll(() =>
  installRoutes([
    { path: '/remindMeds', name: 'remindMeds', meta: { index: 0 }, component: other('remindMeds') },
    { path: '/createTreatment', name: 'createTreatment', meta: { index: 2 }, component: CreateTreatment },
    { path: '/treatmentSettings', name: 'treatmentSettings', meta: { index: 3 }, component: TreatmentSettings },
    { path: '/addReminder', name: 'addReminder', meta: { index: 3 }, component: AddReminder },
    { path: '/editReminder', name: 'editReminder', meta: { index: 4 }, component: other('editReminder') },
  ]),
)

/**
 * exact makes a string match the whole name: button('删除') must not find 删除第2阶段. A regular
 * expression matches by its own pattern.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * first() is needed because a text may stand in several places, and a locator with several matches
 * would be refused.
 */
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
/**
 * Reads the page at this moment and doesn't retry. After a change that takes time, wrap the check
 * in vi.waitFor.
 */
const stageNames = () => [...document.querySelectorAll('.stages h3')].map(({ textContent }) => textContent)
/**
 * Waits up to 10 seconds, since completing a course stores it and writes phone entries before the
 * page is left.
 */
const isAt = (path: string) => vi.waitFor(() => expect(router.currentRoute.value.path).toBe(path), 10_000)
const courses = async () => (await $get('/remind/getCourseRemindClockList')).data ?? []
const detail = async (parentId: number) => (await $get('/remind/getCourseRemindDetail', { parentId })).data!
/**
 * Joins with commas, the form in which a stage keeps its calendarId and localhostId. The order of
 * the entries counts in the comparison too.
 */
const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id).join()

/** Stages wait for their completion: nobody reminds of them. */
async function closeWarning() {
  await shows('到点不会提醒')
  await button('确认').click()
}

/**
 * Set by start and read by wait. A stage added before start would get 0 or the person of the test
 * before.
 */
let me = 0
type Stage = Omit<StageDraft, 'localId'>
/**
 * Puts stages straight into a draft, for the signed-in person. The remind is copied, so the object
 * that the test passed in stays as it was.
 */
const wait = (draft: CourseDraft, ...stages: Stage[]) => {
  for (const { remind, isLocal } of stages) putStage(draft, { remind: { ...remind, takeUser: me }, isLocal })
}
/**
 * With these defaults a stage makes two calendar entries and two reminders in the phone, one of
 * each for 08:00 and 20:00. Two such stages therefore count 4 and 4. The fields come last, so a
 * test can override any default.
 */
const stage = (medicineName: string, fields: Partial<RemindBody> = {}): Stage => ({
  remind: {
    medicineName,
    takeTime: '08:00;20:00',
    dose: '1',
    unit: '片',
    remindWay: '2,3',
    isSmart: false,
    takeUser: 0,
    remindTime: '2031-01-06',
    remindTimeEnd: '2031-01-10',
    remindTimeTime: '00:00:00',
    remindTimeEndTime: '23:59:59',
    ...fields,
  } as RemindBody,
  isLocal: true,
})

/**
 * The draft outlives a test, so it is emptied first. Signing in comes before the member list is
 * asked for, and the route is set before the app is rendered, so that it opens on remindMeds.
 */
async function start(): Promise<void> {
  resetTreatmentDraft(treatmentDraft())
  await signInVisitor()
  me = (await $get('/remind/takeUserList')).data![0]!.id
  await router.replace('/remindMeds')
  render(App, { global: { plugins: [router], stubs: { transition: false } } })
  await shows('remindMeds')
}

/** The settings of a new course that has these stages. */
async function begin(...stages: Stage[]) {
  await start()
  await $routPush('/createTreatment?time=2031-01-06')
  // The spaces around the name are on purpose: the tests later expect 激素减量 without them.
  await page.getByRole('textbox', { name: '疗程名称' }).fill(' 激素减量 ')
  // It waits for the members.
  await vi.waitFor(async () => {
    await button('下一步').click()
    expect(treatmentDraft().takeUser.id).toBe(me)
  })
  // The settings page has to be open and empty before the stages go in. It shows them from the
  // shared draft without being opened again.
  await shows('共0个阶段')
  wait(treatmentDraft(), ...stages)
}

/** A stored course with these stages, and its page. */
async function openStored(...stages: Stage[]): Promise<TreatmentCourse> {
  // Goes the way of a user: the course is completed first, so its stages and phone entries are
  // stored before its page is opened.
  await begin(...stages)
  await button('完成').click()
  await isAt('/remindMeds')
  // The returned course is a copy from this moment. To see later changes, read it again with
  // detail or courses.
  const [course] = await courses()
  await $routPush(`/treatmentSettings?id=${course!.id}`)
  await shows('激素减量')
  return course!
}

test('a course goes into record and phone stage by stage; a stage that asks for nothing stays out of the phone', async () => {
  const phone = hostedBy('IOS')
  await begin(stage('泼尼松'), stage('钙片', { remindWay: '0' }))
  await shows('共2个阶段，预计2031年1月10日结束')
  await button('完成').click()
  await isAt('/remindMeds')
  const [course] = await courses()
  expect(course).toMatchObject({
    medicineName: '激素减量',
    takeUser: me,
    remindTime: '2031-01-06',
    remindTimeEnd: '2031-01-10',
  })
  // Only 泼尼松 reaches the phone, with its two times of day. 钙片 with remindWay '0' adds nothing, and
  // its stored ids stay empty.
  expect([phone.calendar.length, phone.reminders.length]).toEqual([2, 2])
  expect(
    course!.childRemindList.map(({ medicineName, calendarId, localhostId }) => [medicineName, calendarId, localhostId]),
  ).toEqual([
    ['泼尼松', idsOf(phone.calendar), idsOf(phone.reminders)],
    ['钙片', '', ''],
  ])
})

// The first message is shown as it came. The second is a database text, which the page replaces
// with words about the dose.
test.each([
  ['名称重复', '名称重复'],
  ["Data too long for column 'dose' at row 1", '剂量超出最大数值，请正确填写'],
])('a course refused for "%s" leaves nothing in the phone, and every stage on the page', async (msg, words) => {
  const phone = hostedBy('HOM')
  await begin(stage('泼尼松'), stage('钙片'))
  await failNext('/remind/addRemind', { code: 401, msg })
  await button('完成').click()
  await shows(words)
  // Entries are written before the backend has answered, so a refusal has to take them out again.
  // That takes a moment, hence the wait.
  await vi.waitFor(() => expect([phone.calendar, phone.reminders]).toEqual([[], []]))
  expect(stageNames()).toEqual(['泼尼松', '钙片'])

  // The stages are still in the draft, so a second tap sends the same course. Two stages with two
  // times each give four entries per kind, with none left from the refused try.
  await button('完成').click()
  await isAt('/remindMeds')
  expect([phone.calendar.length, phone.reminders.length]).toEqual([4, 4])
  expect(await courses()).toHaveLength(1)
})

// In both cases the page gets no answer. done says whether the backend stored the course before
// the answer was lost.
test.each([
  ['did not arrive', false],
  ['did arrive', true],
])('a course whose answer is lost %s: it is there once, and so are its entries', async (_, done) => {
  const phone = hostedBy('HOM')
  await begin(stage('泼尼松'), stage('钙片'))
  await failNext('/remind/addRemind', { lost: true, done })
  await button('完成').click()
  if (!done) {
    await expect.element(page.getByText('还不知道阶段是否已经保存'), { timeout: 12_000 }).toBeVisible()
    // As long as the outcome is unknown the entries stay, because the course may have been stored
    // and would then need them.
    expect(phone.calendar).toHaveLength(4)
    // The clock moves on ten minutes before the entries are settled and the course is sent again.
    // Whatever became of the first four entries, the end count has to be four and not eight.
    setClock(new Date(Date.now() + 10 * 60_000))
    await settleEntries()
    await button('完成').click()
  }
  await isAt('/remindMeds')
  await settleEntries()
  const [course, ...more] = await courses()
  expect(more).toEqual([])
  // The ids kept in the stored stages must be those of the entries now in the phone, in the same
  // order. Equal counts alone would not show a course that points to removed entries.
  expect(course!.childRemindList.map(({ calendarId }) => calendarId).join()).toBe(idsOf(phone.calendar))
  expect([phone.calendar.length, phone.reminders.length]).toEqual([4, 4])
})

test.each<[ShellName]>([['Android'], ['HOM']])(
  '%s: stages for which the phone stays silent are named, and stored all the same',
  async (shell) => {
    const phone = hostedBy(shell)
    // Without the calendar only the stage with remindWay '2,3' is named in the dialog. The one
    // with '3' alone doesn't depend on it.
    phone.set({ calendarAllowed: false })
    await begin(stage('泼尼松'), stage('钙片', { remindWay: '3' }))
    await button('完成').click()
    await shows('到点可能不会响')
    await expect.element(page.getByRole('dialog')).toHaveTextContent('第1阶段 泼尼松')
    await expect.element(page.getByRole('dialog')).not.toHaveTextContent('钙片')
    await button('确认').click()
    await isAt('/remindMeds')
    expect((await courses())[0]!.childRemindList).toHaveLength(2)
  },
)

test('two quick taps store one course, and nobody leaves or changes it meanwhile', async () => {
  hostedBy('Android')
  await begin(stage('泼尼松'))
  const release = await holdNext('/remind/addRemind')
  // Two clicks on the element itself follow each other without a pause. A locator's click would
  // wait until the button can be tapped, and the second one might never land.
  const complete = button('完成').element() as HTMLElement
  complete.click()
  complete.click()
  await shows('处理中...')
  // While the answer is held, neither going back nor opening a stage may work: a change made now
  // would be missing from what was sent.
  router.back()
  await shows('正在保存，请稍候')
  await $routPush(`/addReminder?takeUser=${me}&from=treatment&editLocalId=${treatmentDraft().stages[0]!.localId}`)
  expect(router.currentRoute.value.path).toBe('/treatmentSettings')
  await release()
  await isAt('/remindMeds')
  expect(await courses()).toHaveLength(1)
})

test('who had to log in amid a course finds it when he begins one, for a person that his account knows', async () => {
  // The draft was composed by a visitor and carries his person id. After the login that id has to
  // give way to one from the new account's list.
  hostedBy('HOM')
  await begin(stage('泼尼松'))
  await router.replace('/remindMeds')
  await closeWarning()
  await signInRegistered()
  const [self] = (await $get('/remind/takeUserList')).data!
  await $routPush('/createTreatment?time=2031-02-01')
  await button('继续').click()
  await expect.element(page.getByRole('textbox', { name: '疗程名称' })).toHaveValue('激素减量')
  await vi.waitFor(async () => {
    await button('下一步').click()
    expect(treatmentDraft().takeUser.id).toBe(self!.id)
  })
  await button('完成').click()
  await isAt('/remindMeds')
  // The person has to change in the stages as well, not only in the draft's own takeUser.
  expect((await courses())[0]!.childRemindList).toMatchObject([{ medicineName: '泼尼松', takeUser: self!.id }])
})

test('who begins another course is asked about the one that was never completed', async () => {
  await begin(stage('泼尼松'))
  // Two steps back skip the page with the name and land on the list, from where a course is begun.
  router.go(-2)
  await isAt('/remindMeds')
  await closeWarning()
  const name = page.getByRole('textbox', { name: '疗程名称' })
  // The first round leaves the question unanswered, and the draft must survive that. The second
  // stops with the question still open, so that 重新开始 can be tapped.
  for (const answers of [false, true]) {
    await $routPush('/createTreatment?time=2031-02-01')
    await shows('疗程「激素减量」还没有完成，是否继续？')
    if (answers) break
    router.back()
    await isAt('/remindMeds')
    expect(treatmentDraft().stages).toHaveLength(1)
  }
  await button('重新开始').click()
  await expect.element(name).toHaveValue('')
  // The new draft takes its first day from the time in the address, not from the course that was
  // dropped.
  expect(treatmentDraft()).toMatchObject({ stages: [], baseDate: '2031-02-01' })
})

test('stages of one medicine that overlap are asked about before they are stored', async () => {
  hostedBy('HOM')
  // The first stage ends on 10 January and the second begins that day. Last days are included, so
  // one shared day is an overlap.
  await begin(stage('泼尼松'), stage('泼尼松', { remindTime: '2031-01-10', remindTimeEnd: '2031-01-20' }))
  await button('完成').click()
  await shows('第1阶段和第2阶段都是「泼尼松」')
  await button('返回修改').click()
  expect(await courses()).toEqual([])
  await button('完成').click()
  await button('仍然保存').click()
  await isAt('/remindMeds')
  expect(await courses()).toHaveLength(1)
})

test('back to the name and on again: name and stages are there, the person stays', async () => {
  await begin(stage('泼尼松'))
  router.back()
  await closeWarning()
  await expect.element(page.getByRole('textbox', { name: '疗程名称' })).toHaveValue('激素减量')
  // The waiting stage was composed for this person, so another one can't be chosen any more.
  await expect.element(button(/^用药人/)).toBeDisabled()
  await button('下一步').click()
  await vi.waitFor(() => expect(stageNames()).toEqual(['泼尼松']))
})

test('each course keeps the stages that wait for it', async () => {
  hostedBy('HOM')
  const course = await openStored(stage('泼尼松'))
  // A draft with a course id is separate from the one for a new course. Hence the empty name
  // further down, when a new course is begun.
  wait(treatmentDraft(course.id), stage('钙片'))
  await vi.waitFor(() => expect(stageNames()).toEqual(['泼尼松', '钙片']))
  router.back()
  await isAt('/remindMeds')
  await closeWarning()
  await $routPush('/createTreatment?time=2031-02-01')
  await expect.element(page.getByRole('textbox', { name: '疗程名称' })).toHaveValue('')
  router.back()
  await isAt('/remindMeds')
  // The page takes the course id as parentId as well as id. One of the two stages it shows is
  // still waiting in the draft, as the stored count of 1 proves.
  await $routPush(`/treatmentSettings?parentId=${course.id}`)
  await vi.waitFor(() => expect(stageNames()).toEqual(['泼尼松', '钙片']))
  expect((await detail(course.id)).childRemindList).toHaveLength(1)
  await button('完成').click()
  await vi.waitFor(async () => expect((await detail(course.id)).childRemindList).toHaveLength(2))
  // With nothing left waiting there is nothing to complete, so the button goes.
  await expect.element(button('完成')).not.toBeInTheDocument()
})

test('a refused name keeps what was typed, and the stages that wait are not stored by it', async () => {
  hostedBy('HOM')
  const course = await openStored(stage('泼尼松'))
  wait(treatmentDraft(course.id), stage('钙片', { remindTimeEnd: '2031-03-01' }))
  await button(/激素减量/).click()
  const field = page.getByRole('textbox', { name: '疗程名称' })
  await field.fill('减量方案')
  // Renaming uses the same request as adding stages, which is why it could store the waiting ones
  // by mistake.
  await failNext('/remind/addCourseStage', { code: 401 })
  await userEvent.keyboard('{Enter}')
  await shows('修改失败，请重试')
  await expect.element(field).toHaveValue('减量方案')
  await userEvent.keyboard('{Enter}')
  await expect.element(button(/减量方案/)).toBeVisible()
  const { medicineName, childRemindList, remindTimeEnd } = await detail(course.id)
  // The waiting stage runs until 1 March, but the stored end stays 10 January until that stage is
  // stored too.
  expect([medicineName, childRemindList.length, remindTimeEnd]).toEqual(['减量方案', 1, '2031-01-10'])
})

// begin returns nothing and openStored returns the course, so course also tells the two cases
// apart below.
test.each([
  ['a new', begin],
  ['a stored', openStored],
])('the name that is being typed is that of %s course when it is completed', async (_, open) => {
  hostedBy('HOM')
  const course = await open(stage('泼尼松'))
  // A stored course needs a waiting stage here, or there would be no 完成 button to tap.
  if (course) wait(treatmentDraft(course.id), stage('钙片', { remindTime: '2031-02-01', remindTimeEnd: '2031-03-01' }))
  await button(/激素减量/).click()
  await page.getByRole('textbox', { name: '疗程名称' }).fill('减量方案')
  // On iOS a button leaves the focus where it is.
  ;(button('完成').element() as HTMLElement).click()
  await shows(course ? '阶段已添加' : '疗程已创建')
  await vi.waitFor(async () => expect((await courses())[0]!.medicineName).toBe('减量方案'))
  // The name must not stay behind in the draft for a new course.
  expect(treatmentDraft().name).toBe('')
})

test('a deleted stage leaves the phone, and the course ends with what is left', async () => {
  const phone = hostedBy('IOS')
  const course = await openStored(stage('泼尼松'), stage('钙片', { remindTimeEnd: '2031-03-01' }))
  const remove = async () => {
    await button('删除第2阶段').click()
    await shows('是否确认删除该条提醒?')
    await button('确认').click()
  }
  // The first try is refused: the backend's words are shown and the four calendar entries stay.
  // Only the second try may remove the stage.
  await failNext('/remind/deleteCourseStage', { code: 401, msg: '阶段正在使用' })
  await remove()
  await shows('阶段正在使用')
  expect(phone.calendar).toHaveLength(4)
  await remove()
  await shows('删除成功')
  await vi.waitFor(() => expect(stageNames()).toEqual(['泼尼松']))
  // The deleted stage ran until 1 March. Without it the course ends on 10 January with the stage
  // that is left.
  await vi.waitFor(async () => expect((await detail(course.id)).remindTimeEnd).toBe('2031-01-10'))
  expect(idsOf(phone.calendar)).toBe((await detail(course.id)).childRemindList[0]!.calendarId)
})

test('a course that was deleted without an answer is gone, from the phone as well', async () => {
  const phone = hostedBy('HOM')
  await openStored(stage('泼尼松'))
  const remove = async () => {
    await button('删除').click()
    await shows('是否确认删除该疗程?')
    await button('确认').click()
  }
  // Both answers are lost, but only the second deletion is carried out. The page has to tell them
  // apart: the first time it reports a failure and keeps the entries, the second time it leaves
  // and clears the phone.
  await failNext('/remind/deleteCourseRemind', { lost: true })
  await remove()
  await shows('删除失败')
  expect(phone.calendar).toHaveLength(2)
  await failNext('/remind/deleteCourseRemind', { lost: true, done: true })
  await remove()
  await isAt('/remindMeds')
  await vi.waitFor(() => expect([phone.calendar, phone.reminders]).toEqual([[], []]))
  expect(await courses()).toEqual([])
})

test('a course that can not be read shows nothing to change, and is read at the next try', async () => {
  hostedBy('HOM')
  const course = await openStored(stage('泼尼松'))
  router.back()
  await isAt('/remindMeds')
  await failNext('/remind/getCourseRemindDetail', { status: 500 })
  await $routPush(`/treatmentSettings?id=${course.id}`)
  await shows(`疗程详情失败 parentId=${course.id} status=500`)
  // query() looks once and doesn't wait, so this check is only worth something after the error
  // text has appeared.
  expect([button('添加阶段').query(), button('删除').query()]).toEqual([null, null])
  await button('重试').click()
  await vi.waitFor(() => expect(stageNames()).toEqual(['泼尼松']))
})

test('whoever leaves a course whose stage was changed leaves it with the span of its stages', async () => {
  hostedBy('HOM')
  const course = await openStored(stage('泼尼松'))
  const [first] = course.childRemindList
  // The stage is changed past the open page. The page still knows the old end, so leaving it now
  // doesn't touch the course.
  await $post('/remind/updateRemind', { ...first!, remindTimeEnd: '2031-02-01' } as never)
  router.back()
  await isAt('/remindMeds')
  expect((await detail(course.id)).remindTimeEnd).toBe('2031-01-10')
  // Opened again, the page reads the new end of the stage, and leaving it writes 1 February to the
  // course.
  await $routPush(`/treatmentSettings?id=${course.id}`)
  await shows('预计2031年2月1日结束')
  router.back()
  await vi.waitFor(async () => expect((await detail(course.id)).remindTimeEnd).toBe('2031-02-01'))
})

test('a stage comes back into the form as it was composed', async () => {
  hostedBy('HOM')
  await begin(
    stage('泼尼松', {
      remindWay: '2',
      isSmart: false,
      isAuto: 1,
      executeFrequency: 2,
      repeatFrequency: 3,
      dose: '1;0.5',
    }),
  )
  await button(/^第1阶段/).click()
  await expect.element(page.getByRole('textbox', { name: '药名' })).toHaveValue('泼尼松')
  await shows(/服用2天\s*间隔3天/)
  // An existing stage is edited on its own, so the form offers no way to go on adding.
  expect([button('继续添加').query(), page.getByText('系统闹钟').query()]).toEqual([null, null])
  await expect.element(button(/^用药人/)).toBeDisabled()
  await button('保存').click()
  await shows('已更新疗程阶段')
  await isAt('/treatmentSettings')
  // Saving has to replace the stage. A second one in the list would mean that it was added
  // instead.
  const [kept, ...more] = treatmentDraft().stages
  expect(more).toEqual([])
  expect(kept!.remind).toMatchObject({
    executeFrequency: 2,
    repeatFrequency: 3,
    dose: '1;0.5',
    remindWay: '2',
    isAuto: 1,
    remindTime: '2031-01-06',
    remindTimeEnd: '2031-01-10',
  })
})

test('a stage takes along the stock of its medicine only when the user has counted it', async () => {
  await begin()
  // The stored stock is 10, while the stage starts with a medicineCount of 0.
  const { data: added } = await $post('/medicine/addMedicine', {
    medicineName: '泼尼松',
    medicineCount: 10,
    unit: '片',
  } as NewMedicineForm)
  wait(treatmentDraft(), stage('泼尼松', { medicineId: added.data!.id, medicineCount: 0 }))
  // The rows build on each other in one draft. Typing the 10 that is already shown keeps 0; typing
  // 60 puts '60' into the stage; after that the form shows the stage's 60 instead of the stored
  // 10, and saving keeps it.
  for (const [shown, typed, sent] of [
    ['10', '10', 0],
    ['10', '60', '60'],
    ['60', '60', '60'],
  ] as const) {
    await button(/^第1阶段/).click()
    const stock = page.getByRole('textbox', { name: '余量' })
    await expect.element(stock).toHaveValue(shown)
    await stock.fill(typed)
    await button('保存').click()
    await isAt('/treatmentSettings')
    expect(treatmentDraft().stages.map(({ remind }) => remind.medicineCount)).toEqual([sent])
  }
})

test('a stage that is gone is told of, and what is composed instead is added', async () => {
  await begin(stage('泼尼松'))
  // No stage in the draft has this editLocalId, so the form has nothing to fill in. What is saved
  // from it must not overwrite 泼尼松.
  await $routPush(`/addReminder?takeUser=${me}&time=2031-01-06&from=treatment&editLocalId=s_1_1`)
  await shows('阶段数据不存在')
  await page.getByRole('switch', { name: '总览' }).click()
  await page.getByRole('textbox', { name: '药名' }).fill('钙片')
  await page.getByRole('textbox', { name: '每次剂量' }).fill('1')
  await button('保存').click()
  await vi.waitFor(() => expect(stageNames()).toEqual(['泼尼松', '钙片']))
})
