/*
 * Runs the medicine form inside the whole app, with real navigation and the backend of the test
 * setup. `open` signs in, shows the home page and then pushes the form, so that a finished save
 * can be seen by the return to `/remindMeds`. The tests then read the backend again, because the
 * form alone cannot show a duplicate, a lost dose or an entry in the wrong place. Several tests
 * let a request fail or lose its answer, and `failNext` must be called before the action that
 * sends it.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h } from 'vue'
import type { Medicine, MedicineChest } from '@/contract/medicine.ts'
import { readActivity } from '@/domain/activityLines.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import App from '@/shell/root/App.vue'
import { goPage } from '@/shell/root/links.ts'
import { $routPush, installRoutes, router } from '@/shell/navigation/router.ts'
import { isTold } from '@/shell/state/tellScreens.ts'
import { answerNext, failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import AddVirtualMedicine from './AddVirtualMedicine.vue'

/**
 * Stands in for the pages around the form. Its heading is the text that `open` waits for.
 */
const other = (name: string) => defineComponent({ name, render: () => h('main', h('h1', name)) })
beforeAll(() =>
  installRoutes([
    { path: '/remindMeds', name: 'remindMeds', meta: { index: 0 }, component: other('remindMeds') },
    { path: '/countDetails', name: 'countDetails', meta: { index: 4 }, component: other('countDetails') },
    { path: '/login', name: 'login', meta: { index: 1 }, component: other('login') },
    { path: '/addVirtualMedicine', name: 'addVirtualMedicine', meta: { index: 3 }, component: AddVirtualMedicine },
  ]),
)

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const field = (name: string | RegExp) => page.getByRole('textbox', { name })
const name = page.getByPlaceholder('请输入药物名称')
const count = page.getByPlaceholder('请输入余量')
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
/**
 * Saving may take several requests before the page changes, hence the ten seconds.
 */
const isAt = (path: string) => vi.waitFor(() => expect(router.currentRoute.value.path).toBe(path), 10_000)

const signInFamily = () => signInRegistered({ family: true })

/**
 * With 0 the list is not limited to one chest: a later test picks a medicine out of it that does
 * have a chest.
 */
const medicines = async (medicineChestId: number | string = 0): Promise<Medicine[]> =>
  (await $get('/medicine/findByCategory', { medicineChestId })).data ?? []
const stored = async (id: number) => (await $get('/medicine/findById', { id })).data!
const sharedChest = async (): Promise<MedicineChest> =>
  (await $get('/medicine/getMedicineChestList')).data!.find(
    ({ medicineChestName }) => medicineChestName === '全家共用药箱',
  )!
const logOf = async (medicineChestId: MedicineChest['id']) =>
  (await $get('/medicine/getShareMedicineChestInfo', { medicineChestId })).data!.medicineChestRecordList.map(
    ({ operatorType }) => readActivity(operatorType),
  )

/**
 * `query` runs after the sign-in and after the home page is shown. It can therefore look up ids of
 * the account, and a `failNext` inside it hits the requests of the form and not those of the
 * start.
 */
async function open(
  query: () => Promise<Record<string, string>> = async () => ({}),
  signIn: () => Promise<unknown> = signInFamily,
) {
  await signIn()
  await router.replace('/remindMeds')
  render(App, { global: { plugins: [router], stubs: { transition: false } } })
  await shows('remindMeds')
  await $routPush({ path: '/addVirtualMedicine', query: await query() })
}

test('what a member puts into a shared chest is there once, with a tenth of it as the threshold, and the others read of it', async () => {
  let chest: MedicineChest | undefined
  await open(async () => {
    chest = await sharedChest()
    return { medicineChestId: String(chest.id), classId: '4', label: '胃肠道' }
  })
  await expect.element(button(/^药箱/)).toHaveTextContent('全家共用药箱')
  await name.fill('奥美拉唑')
  // The letter is dropped and the third decimal is cut, not rounded, which would give 25.56. A
  // tenth of 25.55 is 2.555, shown as a threshold of 3.
  await count.fill('x25.555')
  await expect.element(count).toHaveValue('25.55')
  await expect.element(field('余量提醒')).toHaveValue('3')
  // What is typed replaces it.
  await field('余量提醒').click()
  await userEvent.keyboard('3')
  // If the click had left the old digit in place, the field would now read 33.
  await expect.element(field('余量提醒')).toHaveValue('3')
  await field('备注').fill('空腹')
  // The bare element is clicked twice in the same tick, leaving the page no time to disable the
  // button in between. The form itself has to ignore the second click.
  const save = button('保存').element() as HTMLElement
  save.click()
  save.click()
  await isAt('/remindMeds')
  expect(isTold('chest')).toBe(true)
  const added = (await medicines(chest!.id)).filter(({ medicineName }) => medicineName === '奥美拉唑')
  // The expected array has one element, so a second medicine from the double click would fail
  // here.
  expect(added).toMatchObject([
    { medicineCount: 25.55, medicineThreshold: 3, category: 4, source: 3, remark: '空腹', image: 'medicine_2.png' },
  ])
  // The log is read with the account of another member, as it is the others who must learn of the
  // new medicine.
  await signInMother()
  await vi.waitFor(async () => expect((await logOf(chest!.id)).at(-1)).toMatchObject({ type: 3, text: '奥美拉唑' }))
})

test('a medicine whose answer was lost is found again, and takes over what was changed since', async () => {
  await open()
  await name.fill('叶酸片')
  // The medicine is stored but the answer is lost, and the two list reads after it are lost as
  // well. The form is left not knowing whether the medicine exists and has to say so.
  await failNext('/medicine/addMedicine', { lost: true, done: true })
  await failNext('/medicine/findByCategory', { lost: true })
  await failNext('/medicine/findByCategory', { lost: true })
  await button('保存').click()
  await shows(/还不知道是否已经保存/)
  await name.fill('叶酸片 0.4mg')
  await button('保存').click()
  await isAt('/remindMeds')
  // Both names begin with 叶酸, so a leftover under the first name would be counted. A single entry
  // with the later name shows that the second save changed the stored medicine instead of adding
  // one.
  expect(
    (await medicines()).filter(({ medicineName }) => medicineName.startsWith('叶酸')).map((each) => each.medicineName),
  ).toEqual(['叶酸片 0.4mg'])
})

test('an expired login costs nothing that was typed, and the next visit begins with a fresh form', async () => {
  await open()
  const expire = async () => {
    await failNext('/medicine/addMedicine', { code: 1001 })
    await button('保存').click()
    await isAt('/login')
    // Every login ends on the home screen.
    await $routPush('/remindMeds')
  }
  await name.fill('氨溴索')
  await count.fill('12')
  await expire()
  // The link names a category and a chest, yet what was typed before the login expired must come
  // back.
  await $routPush('/addVirtualMedicine?classId=3&medicineChestId=0')
  await expect.element(name).toHaveValue('氨溴索')
  await expect.element(count).toHaveValue('12')
  await button('保存').click()
  await isAt('/remindMeds')
  expect((await medicines()).filter(({ medicineName }) => medicineName === '氨溴索')).toHaveLength(1)

  // The draft was used up by the successful save, so this visit starts empty.
  await $routPush('/addVirtualMedicine')
  await expect.element(name).toHaveValue('')
  await name.fill('另一个')
  await expire()
  const [stored] = await medicines()
  // A draft for a new medicine is still waiting here. It must not be poured into the form of a
  // medicine that is already stored.
  await $routPush({ path: '/addVirtualMedicine', query: { id: stored!.id } })
  await expect.element(name).toHaveValue(stored!.medicineName)
})

test('several are added in a row, each with a fresh form that keeps the place and the last expiry date', async () => {
  await open(async () => ({ classId: '1', label: '退烧止疼' }))
  await name.fill('甲')
  await button(/^过期时间/).click()
  // The picker is confirmed as it opens. Which date that gives does not matter, because only the
  // text before and after is compared.
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  const expiry = button(/^过期时间/).element().textContent
  await button('继续添加').click()
  // The emptied name is the sign that the first medicine is saved and the fresh form is there. The
  // checks after it would otherwise look at the old form.
  await expect.element(name).toHaveValue('')
  await expect.element(button(/^归类/)).toHaveTextContent('退烧止疼')
  expect(button(/^过期时间/).element().textContent).toBe(expiry)
  await name.fill('乙')
  await button('保存').click()
  await isAt('/remindMeds')
  const added = (await medicines()).filter(({ medicineName }) => ['甲', '乙'].includes(medicineName))
  expect(added.map(({ medicineName, category }) => medicineName + category)).toEqual(['甲1', '乙1'])
})

test('of several recognised packs none inherits the category of another, and each is stored with its own', async () => {
  hostedBy('HOM')
  await open(async () => ({ classId: '1', label: '退烧止疼' }))
  // The first pack brings its own unit and category. The second has no category and the unit 无, so
  // it must fall back to the category of the link and to no chosen unit.
  await answerNext('/remote/queryCode', [
    { name: '甲片', medicineCount: 30, unit: '枚', category: '抗过敏', validity: '24个月' },
    { name: '乙液', unit: '无' },
  ])
  await button('扫描药品条码').click()
  await button('确定').click()
  await expect.element(button(/^归类/)).toHaveTextContent('抗过敏')
  await expect.element(button('枚')).toBeVisible()
  await button('保存且继续添加').click()
  await shows('甲片 添加成功')
  // Until the next one is chosen, the form holds what lies in the chest already.
  await button('保存且继续添加').click()
  await button('确定').click()
  await expect.element(name).toHaveValue('乙液')
  // 抗过敏 came from the first pack. The second one goes back to the category that the page was
  // opened with.
  await expect.element(button(/^归类/)).toHaveTextContent('退烧止疼')
  await expect.element(button('选择单位')).toBeVisible()
  await button('保存').click()
  await isAt('/remindMeds')
  // Two entries in all show that the extra click on 保存且继续添加 stored nothing twice. The first pack
  // has 30 pieces, and a tenth of them gives the threshold 3.
  expect((await medicines()).filter(({ medicineName }) => /^(甲片|乙液)$/.test(medicineName))).toMatchObject([
    { medicineName: '甲片', medicineCount: 30, medicineThreshold: 3, unit: '枚', category: 3 },
    { medicineName: '乙液', medicineCount: 0, category: 1 },
  ])
})

test('a medicine that could not be put into its case stays in the chest, and the next try only puts it there', async () => {
  let caseId = ''
  const detail = async () => (await $get('/case/caseDetail', { id: caseId })).data!
  const isIt = ({ medicineName }: Medicine) => medicineName === '维生素B12'
  await open(async () => {
    caseId = String((await $get('/case/caseList', { type: 1 })).data![0]!.id)
    return { caseId }
  })
  await name.fill('维生素B12')
  // Only putting the medicine into the case fails. By then the medicine itself has been added to
  // the chest.
  await failNext('/case/addCaseMe', { code: 1005 })
  await button('保存').click()
  await shows(/还没有加入诊籍/)
  await button('保存').click()
  await isAt('/remindMeds')
  // One in the case and one in the chest: a retry that added the medicine again would make the
  // second number 2.
  expect([(await detail()).medicineList.filter(isIt).length, (await medicines()).filter(isIt).length]).toEqual([1, 1])
  const entries = async () => (await detail()).shareCaseRecordList.map(({ operatorType }) => readActivity(operatorType))
  await vi.waitFor(async () => expect((await entries()).at(-1)).toMatchObject({ type: 4, text: '维生素B12' }))
})

test("a member's medicine goes into the case of somebody else as a copy in that person's chest, and not without it", async () => {
  let caseId = ''
  const isIt = ({ medicineName }: Medicine) => medicineName === '阿卡波糖片'
  const prescription = async () => (await $get('/case/caseDetail', { id: caseId })).data!.medicineList.filter(isIt)
  // The family is set up first, then the session changes to the mother, from whose side the case
  // belongs to somebody else.
  const signIn = async () => {
    await signInFamily()
    await signInMother()
  }
  await open(async () => {
    caseId = String((await $get('/case/caseList', { type: 2 })).data![0]!.id)
    return { caseId }
  }, signIn)
  await name.fill('阿卡波糖片')
  await failNext('/medicine/caseAddMedicine', { code: 1005 })
  await button('保存').click()
  await shows(/还没有加入诊籍/)
  // When the copy fails, the case must not point to the member's own medicine instead.
  expect(await prescription()).toEqual([])
  await button('保存').click()
  await isAt('/remindMeds')
  // The member's own list holds the medicine once, despite the two saves.
  const [own, ...others] = (await medicines()).filter(isIt)
  expect(others).toEqual([])
  // One `false` says two things: the case has a single entry, and its id is not that of the
  // member's own medicine.
  expect((await prescription()).map(({ id }) => id === own!.id)).toEqual([false])
})

/** Opens a medicine with ten tablets, of which one is taken while the page is open. */
async function openStored(): Promise<number> {
  let id = 0
  await open(async () => {
    const form = {
      medicineName: '氨氯地平片',
      medicineCount: 10,
      unit: '片',
      medicineThreshold: 2,
      expirationDate: today.value,
    }
    id = (await $post('/medicine/addMedicine', form)).data.data!.id
    return { id: String(id) }
  })
  // The form must have loaded the 10 before the stock is set to 9. Otherwise it would start from
  // 9, and there would be no difference between page and backend to test.
  await expect.element(button(/^修改余量/)).toHaveTextContent('10片')
  await $post('/medicine/updateMedicine', { id, medicineCount: 9 })
  return id
}

async function supplement(amount: string) {
  await button('补充').click()
  await page.getByPlaceholder('请输入补充数量').fill(amount)
  await button('确认').click()
}

// The form starts from 10 while 9 are stored. Adding 2.5 shows 12.5 on the page but must store 9 +
// 2.5 = 11.5, since the dose taken meanwhile counts. The later supplement of 1 then gives 12.5.
test('a dose that was taken meanwhile stays taken, and a supplement is added to what is there', async () => {
  const id = await openStored()
  await field('备注').fill('床头')
  await supplement('0')
  await shows('请输入有效的补充数量')
  // The refused amount leaves the dialog open, so only the field has to be filled again.
  await page.getByPlaceholder('请输入补充数量').fill('2.5')
  await button('确认').click()
  await expect.element(button(/^修改余量/)).toHaveTextContent('12.5片')
  // The answer to the first save gets lost.
  await failNext('/medicine/updateMedicine', { lost: true, done: true })
  await button('保存').click()
  // The store already has the 2.5 although the page got no answer. Waiting for it makes sure that
  // the next save starts from that state.
  await vi.waitFor(async () => expect((await stored(id)).medicineCount).toBe(11.5))
  await expect.element(button('保存')).toBeEnabled()
  // He finds one more before he tries again.
  await supplement('1')
  await button('保存').click()
  await isAt('/remindMeds')
  // Only the 1 was added by the second save. Sending the 2.5 once more would have led to 15.
  expect(await stored(id)).toMatchObject({ medicineCount: 12.5, remark: '床头', medicineThreshold: 2 })
})

test('a stock that the user has counted holds', async () => {
  const id = await openStored()
  await button(/^修改余量/).click()
  await page.getByRole('dialog').getByRole('textbox', { name: '余量' }).fill('20')
  await button('确定').click()
  await button('保存').click()
  await isAt('/remindMeds')
  // A counted stock is taken as it stands. Treating it as a change from 10 to 20 would have stored
  // 9 + 10 = 19.
  expect(await stored(id)).toMatchObject({ medicineCount: 20, unit: '片' })
})

test('a medicine that could not be read is not there to be saved, until it is', async () => {
  let id = 0
  await open(async () => {
    id = (await medicines())[0]!.id
    await failNext('/medicine/findById', { code: 1005 })
    return { id: String(id) }
  })
  await shows('药品没有加载出来')
  await expect.element(button('保存')).not.toBeInTheDocument()
  await button('重试').click()
  await expect.element(name).toHaveValue((await stored(id)).medicineName)
})

test('chests that could not be read cost a medicine nothing, and unsaved changes are asked about before the ledger opens', async () => {
  let medicine: Medicine | undefined
  await open(async () => {
    medicine = (await medicines()).find(({ medicineChestId }) => medicineChestId)!
    // The chest list fails when the form opens and again at the save below. The chest name must
    // then come from the medicine itself, and its chest id must be kept.
    await failNext('/medicine/getMedicineChestList', { code: 1005 })
    return { id: String(medicine.id) }
  })
  await expect.element(button(/^药箱/)).toHaveTextContent(medicine!.medicineChestName!)
  await field('备注').fill('新的')
  await button('明细').click()
  // The ledger button asks first because the remark is unsaved. Going on with editing keeps the
  // form and the remark.
  await button('继续编辑').click()
  await failNext('/medicine/getMedicineChestList', { code: 1005 })
  await button('保存').click()
  await isAt('/remindMeds')
  expect(await stored(medicine!.id)).toMatchObject({ remark: '新的', medicineChestId: medicine!.medicineChestId })
})

test('a link to another medicine opens it in the form that is shown, unless something is entered there', async () => {
  // Destructuring an empty array only declares the three names. They are filled once the account
  // is signed in.
  let [first, second, third]: Medicine[] = []
  await open(async () => {
    ;[first, second, third] = await medicines()
    return { id: String(first!.id) }
  })
  await expect.element(name).toHaveValue(first!.medicineName)
  // The route stays the same and just the id changes, so the form has to notice the new query by
  // itself.
  await goPage(`/addVirtualMedicine?id=${second!.id}`)
  await expect.element(name).toHaveValue(second!.medicineName)
  await name.fill('改过的名字')
  await goPage(`/addVirtualMedicine?id=${third!.id}`)
  await expect.element(name).toHaveValue('改过的名字')
  await button('保存').click()
  await isAt('/remindMeds')
  // The new name belongs to the second medicine, which was still in the form. The link to the
  // third one must neither take the name over nor change where it is saved.
  expect([(await stored(second!.id)).medicineName, (await stored(third!.id)).medicineName]).toEqual([
    '改过的名字',
    third!.medicineName,
  ])
})
