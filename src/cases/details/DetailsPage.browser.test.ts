/*
 * Drives the screen of a case in a real browser and checks both what it shows and what the backend
 * and the phone hold afterwards. Each test signs in first, prepares its data by direct requests
 * and then opens the screen, mostly by the id of a case. failNext and answerNext change a coming
 * answer, so they have to stand before the step that sends the request. Because stored data is
 * read back through $get, a screen that merely looks right does not pass.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { isTold } from '@/shell/state/tellScreens.ts'
import { answerNext, failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { storeVisit } from '../revisits/storeVisit.ts'

/**
 * `exact` matters for the plain strings: '删除' must not also find '删除诊籍'. With a regular expression
 * it has no effect.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text, { exact: true }).first()).toBeVisible()
const detailOf = async (id: string) => (await $get('/case/caseDetail', { id })).data!
/**
 * The id is made a string because the tests pass it on as a route query; where a number is
 * compared, it is turned back with Number.
 */
const newCase = async () => String((await $post('/case/addCase', { caseName: '儿科随访' })).data.data!.id)
const familyCase = async () =>
  (await $get('/case/caseList', { type: 1 })).data!.find(({ caseName }) => caseName === '高血压随访')!

/** Holds a finger on something until `seen` shows. */
async function hold(target: Element, seen: string) {
  // The touch stays at one point, 50/50, from beginning to end, so the gesture can't be taken for
  // a scroll.
  const touch = new Touch({ identifier: 1, target, clientX: 50, clientY: 50 })
  const at = (touches: Touch[]) => ({ bubbles: true, cancelable: true, touches, changedTouches: [touch] })
  target.dispatchEvent(new TouchEvent('touchstart', at([touch])))
  // The finger stays down until the effect of the hold is visible, so no fixed holding time is
  // needed here.
  await shows(seen)
  // A lifted finger is missing from `touches` but still named in `changedTouches`. The end of a
  // hold is also where useHoldToEdit begins to count its pause: with 300 ms, the wait of 320 ms
  // below just outlasts it.
  target.dispatchEvent(new TouchEvent('touchend', at([])))
  // So soon after it nothing counts as a tap.
  await new Promise((resolve) => setTimeout(resolve, 320))
}

test('a deleted case leaves the screen, and the phone reminds of none of its re-visits, once the backend agrees', async () => {
  await signInRegistered()
  const phone = hostedBy('Android')
  const id = await newCase()
  // Seven days ahead, so that the visit and its reminder an hour earlier both lie in the future
  // whenever the test runs.
  const day = addDays(dayOfDate(new Date()), 7)
  const visit = {
    caseId: id,
    content: '复查',
    hospitalName: '',
    consultationTime: `${day} 09:00:00`,
    remindWay: '2',
    remindTime: `${day} 08:00:00`,
    remark: '',
  }
  await storeVisit(visit)
  expect(phone.calendar).toHaveLength(1)
  await openScreen('/medicalRecordDetails', { id })
  await button('更多').click()
  await button('删除诊籍').click()
  // The first attempt is refused. The message must appear and the calendar entry must stay, since
  // removing it before the backend agrees would lose the reminder of a case that still exists.
  await failNext('/case/deleteCase', { code: 401, msg: '稍后再来' })
  await button('删除').click()
  await shows('稍后再来')
  expect(phone.calendar).toHaveLength(1)
  // The result is dropped: the call is there for its effect, so that a notice from storing the
  // visit is not taken for one from the deletion.
  isTold('reminders')
  // The same button is pressed again without opening the menu anew, so the question has to survive
  // the refusal.
  await button('删除').click()
  await isAt('/remindMeds')
  // The screen may change before the phone's calendar is cleared, hence the waiting.
  await vi.waitFor(() => expect(phone.calendar).toEqual([]))
  expect(isTold('reminders')).toBe(true)
})

test('re-visits that could not be read are not told as none', async () => {
  await signInRegistered()
  const id = await newCase()
  // One read fails. useNextVisit then replaces '正在读取...' with '没有加载出来', whereas an empty list that
  // was read leaves no words, which the screen tells as none planned.
  await failNext('/consultation/getShareConsultationList', { status: 500 })
  await openScreen('/medicalRecordDetails', { id })
  await expect.element(button(/下次诊疗/)).toHaveTextContent('没有加载出来')
  await $routPush({ path: '/caseCourse', query: { id } })
  // The course page reads for itself, and this time gets an empty list. `last` picks its button,
  // as the one of the page before may still be in the document.
  await expect.element(button(/下次诊疗/).last()).toHaveTextContent('暂无安排')
})

test('what a member prescribes in the case of somebody else is a copy for its owner', async () => {
  await signInRegistered({ family: ['cases'] })
  const id = await newCase()
  // The first user of the case is skipped; the second is the mother, who is then bound to the new
  // case.
  const [, mother] = (await detailOf(String((await familyCase()).id))).userList
  await $post('/case/caseBindUser', { caseId: id, userId: mother!.userId, userRuler: 2 })
  // From here on the requests are the mother's, while the case belongs to the account that made
  // it.
  await signInMother()
  await openScreen('/medicalRecordDetails', { id })
  await button(/^暂无药方/).click()
  await page.getByLabelText('搜索药品').fill('小儿豉翘')
  await button('添加“小儿豉翘”为自定药').click()
  await shows('新增成功')
  const [prescribed, ...others] = (await detailOf(id)).medicineList
  expect(others).toEqual([])
  const { data } = await $get('/medicine/searchByNameDistinct', { drugName: '小儿豉翘', page: 1, external: false })
  expect(prescribed!.medicineName).toBe('小儿豉翘')
  // The search runs in the mother's own medicines. The prescribed one has the same name, but its
  // id must not be among them, which shows that the case got a copy.
  expect(data!.searchList.map((medicine) => medicine.id)).not.toContain(prescribed!.id)
  await expect.element(button('管理 ›')).not.toBeInTheDocument()
})

test('a medicine that its person takes already brings its plan along: nobody makes a second one', async () => {
  await signInRegistered()
  const id = await newCase()
  const [me] = (await $get('/remind/takeUserList')).data!
  // Adding a plan also yields a medicine, whose id comes back in the reply. That same medicine is
  // put into the case, so plan and case share it before they are linked.
  const { data: reply } = await $post('/remind/addRemind', {
    medicineName: '孟鲁司特钠',
    takeTime: '21:00',
    dose: '1',
    takeUser: me!.id,
    remindTime: '2025-01-06',
    remindWay: '',
  })
  await $post('/case/addCaseMe', {}, { caseId: id, medicineId: reply.data!.medicineId! })
  await openScreen('/medicalRecordDetails', { id })
  await button('去关联').click()
  await button('关联').click()
  await shows('服用中')
  // toMatchObject also compares the length of an array, so a second plan would fail here.
  expect((await $get('/remind/getRemindList1')).data).toMatchObject([{ medicineName: '孟鲁司特钠', takeTime: '21:00' }])
  // The existing plan must now name the case.
  expect((await $get('/remind/findRemind', { remindId: reply.data!.id })).data!.cases?.id).toBe(Number(id))
})

test('a medicine whose plans have ended is not in use, though the backend counts them', async () => {
  await signInRegistered()
  const id = await newCase()
  const { data: reply } = await $post('/medicine/addMedicine', { medicineName: '孟鲁司特钠', medicineCount: 20 })
  await $post('/case/addCaseMe', {}, { caseId: id, medicineId: reply.data!.id })
  const detail = await detailOf(id)
  // No plan was made, yet each medicine claims one. The screen must still offer '去关联', so it can't
  // rely on remindCount alone.
  const medicineList = detail.medicineList.map((medicine) => ({ ...medicine, remindCount: 1 }))
  await answerNext('/case/caseDetail', { ...detail, medicineList })
  await openScreen('/medicalRecordDetails', { id })
  await expect.element(button('去关联')).toBeVisible()
})

test.each(['his own', "somebody else's"])(
  'a medicine whose plan, %s, is paused is not told as one in use',
  async (whose) => {
    await signInRegistered({ family: ['reminds', 'medicines', 'cases'] })
    const plan = (await $get('/remind/getRemindList1')).data!.find(({ medicineName }) => medicineName === '氨氯地平片')!
    await $post('/remind/pauseToggle', { id: plan.id })
    // In the second run the user's own list of plans comes back empty, so the pause has to be
    // learnt from somewhere else than that list.
    if (whose !== 'his own') await answerNext('/remind/getRemindList1', [])
    await openScreen('/medicalRecordDetails', { id: String((await familyCase()).id) })
    await expect
      .element(page.getByRole('listitem').filter({ hasText: '氨氯地平片' }).first())
      .toHaveTextContent('停服中')
  },
)

test('a medicine is in use by a plan that names its case only under `cases`: nobody makes a second one', async () => {
  await signInRegistered()
  const id = await newCase()
  const { data: reply } = await $post('/medicine/addMedicine', { medicineName: '孟鲁司特钠', medicineCount: 20 })
  const medicineId = reply.data!.id
  await $post('/case/addCaseMe', {}, { caseId: id, medicineId })
  const takeUser = (await $get('/remind/takeUserList')).data![0]!.id
  const plan = { takeUser, medicineId, medicineName: '孟鲁司特钠', takeTime: '08:00', caseId: id }
  await $post('/remind/addRemind', plan)
  // Takes away caseId, so that `cases` is what remains to link the plan to its case.
  const data = (await $get('/remind/getRemindList1')).data!.map((remind) => ({ ...remind, caseId: undefined }))
  // The list may be read more than once; with `times: 99` each of these reads gets the same
  // changed answer.
  await failNext('/remind/getRemindList1', { data, times: 99 })
  const detail = await detailOf(id)
  // A count of 0 makes sure that '服用中' comes from the plan and not from this number.
  const medicineList = detail.medicineList.map((medicine) => ({ ...medicine, remindCount: 0 }))
  await answerNext('/case/caseDetail', { ...detail, medicineList })
  await openScreen('/medicalRecordDetails', { id })
  await shows('服用中')
})

test('a link can begin a new record, once; one without a case leads to the list', async () => {
  await signInRegistered()
  const id = await newCase()
  // The text field opens by itself because of addRecord. Once the record is stored, the editor
  // must stay closed although the address still asks for a new one.
  await openScreen('/medicalRecordDetails', { id, addRecord: '1' })
  await expect.element(page.getByRole('textbox')).toBeVisible()
  await userEvent.keyboard('退烧了')
  await button('完成').click()
  await shows('退烧了')
  await expect.element(button('完成')).not.toBeInTheDocument()
  expect((await detailOf(id)).caseRecordList).toHaveLength(1)
  await $routPush('/medicalRecordDetails')
  await isAt('/medicalRecord')
})

test('photos chosen together are all stored, and the owner renames and deletes them after a hold', async () => {
  await signInRegistered()
  const id = await newCase()
  await openScreen('/medicalRecordDetails', { id })
  await expect.element(button('上传图片')).toBeVisible()
  // A drawn canvas gives a real PNG, so the upload handles an image that can be decoded.
  const canvas = Object.assign(document.createElement('canvas'), { width: 40, height: 40 })
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
  const files = ['a.png', 'b.png'].map((name) => new File([picture!], name, { type: 'image/png' }))
  await userEvent.upload(document.querySelector('input[type="file"]')!, files)
  await expect.element(button('查看照片2')).toBeVisible()
  const names = async () => (await detailOf(id)).casePhotoName
  // The names are stored as one text, separated by ';', in the order of the photos.
  await vi.waitFor(async () => expect(await names()).toBe('照片1;照片2'))

  // Phones have no pointer: where the photos move away under one, it ends the hold.
  await userEvent.hover(page.getByText('健康指标'))
  await hold(button('查看照片1').element(), '已进入编辑：点 ✕ 删除，长按照片完成')
  // A ';' typed into a name would split it in two. It is stored as the full-width '；', so '血常规;三项'
  // stays one name beside '照片2'.
  await page.getByLabelText('照片名称').last().fill('血常规;三项')
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(async () => expect(await names()).toBe('血常规；三项;照片2'))
  await button('删除照片2').click()
  await vi.waitFor(async () => expect(await names()).toBe('血常规；三项'))
  // A tap outside the photos ends the editing, and with it the delete buttons go.
  await page.getByText('健康指标').click()
  await expect.element(button('删除血常规；三项')).not.toBeInTheDocument()
})

test('a value is recorded at its indicator, and a hold takes the indicator out of the case', async () => {
  await signInRegistered({ family: ['cases'] })
  await openScreen('/medicalRecordDetails', { id: String((await familyCase()).id) })
  await button(/^记录妈妈的血压/).click()
  await page.getByPlaceholder('115').fill('118')
  await page.getByPlaceholder('75').fill('76')
  await button('添加记录').click()
  await shows('118/76')
  // Here the hold brings up '解除绑定' instead of an editing state.
  await hold(button(/^记录妈妈的血压/).element(), '解除绑定')
  await page.getByText('解除绑定', { exact: true }).click()
  await expect.element(button(/^暂无关联指标/)).toBeVisible()
  // The figure waits for the next reading.
  await expect.element(page.getByRole('paragraph').filter({ hasText: '指标' })).toHaveTextContent('1个指标')
})
