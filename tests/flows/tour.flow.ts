/*
 * Plays the guided tours in the real application, each from a stored purpose to its last step. A
 * loop reads the current step from the session storage, does what the test asks for at that step,
 * and moves on until the key is gone. The tests give only the acts that differ from the default, a
 * tap on what is lit. Names of played steps are gathered across the tests, and the last test
 * compares them with the full list, so it needs the others to have run before it.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { steps } from '../../src/shell/tour/steps.ts'
import type { StepName } from '../../src/shell/tour/steps.ts'
import { newLogin, openApp } from '../setup/openApp.ts'
import type { Opening } from '../setup/openApp.ts'

const passed = new Set<string>()
const placeOf = (page: Page) => page.evaluate(() => sessionStorage.getItem('selfRemindGuideStep'))
const light = (page: Page) => page.locator('.tour .light')
const bubble = (page: Page) => page.locator('.tour .bubble')

/** Opens the application as it is after the welcome guide, with its purpose chosen. */
async function begin(scene: string, path: string, action?: string, opening: Opening = {}): Promise<Page> {
  // The opening comes last, so that a test can replace the shell or the login given here.
  const page = await openApp({ shell: 'Android', path: '/userAgreement', stored: await newLogin(), ...opening })
  await page.locator('.screen').waitFor()
  await start(page, scene, path, action)
  return page
}

async function start(page: Page, scene: string, path: string, action?: string): Promise<void> {
  await page.evaluate(
    ([purpose, to]) => {
      // The purpose has to be stored before the address changes, so that it is there when the new
      // screen opens. Without an action the tour stays at its welcome card.
      sessionStorage.setItem('onboardScene', purpose!)
      location.hash = `#${to}`
    },
    [scene, path],
  )
  if (action) await page.getByRole('button', { name: action }).tap()
}

/** A finger reaches only what is lit. */
async function lit(page: Page, control: Locator): Promise<Locator> {
  // Only the height is compared. With a light from 100 to 150, a control centred at 125 passes and
  // one at 160 does not. Both must be on the screen, as a missing one has no box.
  const [box, area] = [await control.boundingBox(), await light(page).boundingBox()]
  const centre = box!.y + box!.height / 2
  expect(centre > area!.y && centre < area!.y + area!.height, `${control} is in the light`).toBe(true)
  return control
}

/** The light has found its target and stands still. */
async function settled(page: Page): Promise<{ x: number; y: number }> {
  // Asks every 120 ms until two boxes in a row are the same, and returns the centre. The first box
  // never matches the empty start value, and a light that is not there never counts as settled. It
  // sets no limit of its own, so a light that keeps moving runs into the time limit of the test.
  let before = ''
  for (;;) {
    const box = await light(page).boundingBox()
    const now = JSON.stringify(box)
    if (box && now === before) return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
    before = now
    await page.waitForTimeout(120)
  }
}

/**
 * Taps a point, not an element, so whatever lies on top there gets the touch, as with a real
 * finger.
 */
const tapLight = async (page: Page) => {
  const { x, y } = await settled(page)
  await page.touchscreen.tap(x, y)
}

type Acts = Partial<Record<StepName, (page: Page) => Promise<unknown>>>

/** Plays a tour to its end: does what each step asks for, then taps what is lit, or goes on. */
async function play(page: Page, acts: Acts): Promise<void> {
  // The step is read from the page in each round, so a tour may skip steps or go back, and a
  // reload within an act does no harm.
  for (;;) {
    const place = await placeOf(page)
    if (!place) return
    const step = steps[place as StepName]
    await bubble(page).waitFor()
    // Steps without a target have no light to wait for.
    if (step.target) await settled(page)
    // The tour can move on while the bubble and the light are awaited. The round then starts
    // again, so that no act is done at the wrong step.
    if ((await placeOf(page)) !== place) continue
    passed.add(place)
    // An act given by the test comes first. Without one, a step that has a button to go on needs
    // nothing done, and any other step gets a tap on its light.
    const act = acts[place as StepName] ?? (step.next ? undefined : tapLight)
    await act?.(page)
    // A bare tapLight already moves the tour on, so the button is then left alone. The functions
    // are compared by identity: an act that merely calls tapLight inside still gets the button
    // tapped if its step has one.
    if (step.next && act !== tapLight)
      await bubble(page)
        .getByRole('button', { name: step.nextText ?? '下一步' })
        .tap()
    // Waits until the key differs, which includes its removal at the end. Without this the same
    // step could be played twice.
    await page.waitForFunction((was) => sessionStorage.getItem('selfRemindGuideStep') !== was, place)
  }
}

/**
 * Makes an act that fills the first field found, but only after checking that it lies in the
 * light. The lookup happens when the step is reached, not when the act is made.
 */
const type = (selector: string, text: string) => async (page: Page) =>
  (await lit(page, page.locator(selector).first())).fill(text)

const medicine: Acts = {
  name: type('#medicineRef', '钙片'),
  dose: type('#sec-meds input[inputmode="decimal"]', '1'),
}

/**
 * Asks the api from inside the page with its stored token, so a test sees the data of the account
 * that is logged in there.
 */
const read = (page: Page, path: string) =>
  page.evaluate(async (from) => {
    const answer = await fetch(`/api${from}`, { headers: { Token: localStorage.getItem('token')! } })
    return (await answer.json()).data
  }, path)

/**
 * Tells the sandbox server to answer the given path with 500. The request does not pass through
 * the page's own code.
 */
const fail = (page: Page, path: string) =>
  page.request.post(`${new URL(page.url()).origin}/sandbox-control/fail`, { data: { path, status: 500 } })

test('a first reminder, and all that can be looked at after it, in large letters on a small phone', async () => {
  const page = await begin('0', '/remindMeds', '添加第一条提醒')
  await page.setViewportSize({ width: 320, height: 568 })
  await page.addStyleTag({ content: 'html { font-size: 18px !important }' })
  const said: (string | null)[] = []
  // The welcome guide leaves view and theme to the user, so both are tapped here to play what lies
  // behind them.
  await play(page, {
    ...medicine,
    done: async () => said.push(await bubble(page).locator('p').textContent()),
    view: tapLight,
    theme: tapLight,
  })
  expect(said).toEqual(['明天 8:15 会提醒你吃钙片。'])
  const reminds = await read(page, '/remind/getRemindList1')
  expect(reminds).toMatchObject([{ medicineName: '钙片', dose: '1' }])
})

test('a reminder for a child that is known', async () => {
  const page = await begin('2', '/remindMeds', '给孩子记一条')
  await play(page, medicine)
  expect(await read(page, '/remind/getRemindList1')).toMatchObject([{ medicineName: '钙片', nickName: '孩子' }])
})

test('a reminder for a child that has to be added', async () => {
  const stored = await newLogin()
  const page = await openApp({ shell: 'Android', path: '/userAgreement', stored })
  await page.locator('.screen').waitFor()
  // Has to be set before the tour starts, which is why this test opens the page by itself instead
  // of calling begin. The child must be added in spite of the failure.
  await fail(page, '/remind/addTakeUser')
  await start(page, '2', '/remindMeds', '给孩子记一条')
  await play(page, {
    ...medicine,
    childAdd: async () => (await lit(page, page.getByRole('button', { name: '新增用药人' }))).tap(),
    childName: type('.member-sheet .field-input', '小明'),
  })
  expect(await read(page, '/remind/getRemindList1')).toMatchObject([{ medicineName: '钙片', nickName: '小明' }])
})

test('a family member, who is asked to link his account', async () => {
  // The number has to belong to an account that exists, as the tour is expected to send it a
  // request to link.
  const { phone } = await newLogin({ registered: true })
  const page = await begin('1', '/memberFamily', '添加一位家人')
  await play(page, {
    memberAdd: async () => {
      // The step is kept in the session storage, which outlives a reload, so the light must come
      // back at the same place.
      await page.reload()
      await tapLight(page)
    },
    memberName: type('.member-sheet .name-side .field-input', '妈妈'),
    memberPhone: type('.member-sheet .account-block .field-input', phone!),
    memberDone: async () => {
      await bubble(page).getByText('已添加「妈妈」。关联通知已发出').waitFor()
      // The next step can be taken at once.
      await page.locator('.list-row', { hasText: '妈妈' }).tap()
      const panel = page.getByRole('dialog', { name: '成员详情' })
      await panel.getByRole('button', { name: '添加协作项目' }).waitFor()
      await panel.getByRole('button', { name: '关闭' }).tap()
    },
  })
  const members: { nickName: string }[] = await read(page, '/remind/takeUserList')
  expect(members.map(({ nickName }) => nickName)).toContain('妈妈')
})

test('a case', async () => {
  const page = await begin('3', '/medicalRecord', '建立第一份诊籍')
  await play(page, {
    caseName: type('.input-name', '感冒'),
    casePick: async () => (await lit(page, page.locator('.list-module button').first())).tap(),
  })
  expect(await read(page, '/case/caseList?type=1')).toMatchObject([{ caseName: '感冒' }])
})

test.each([
  ['IOS', '我知道了'],
  ['Android', '去设置'],
] as const)('%s that may not notify: its user is led back to saving', async (shell, button) => {
  const page = await begin('0', '/remindMeds', '添加第一条提醒', { shell, phone: { notifications: 'denied' } })
  await play(page, {
    ...medicine,
    notice: async () => {
      await bubble(page).getByText(`允许之后，明天 8:15 会提醒你。点「${button}」`).waitFor()
      // Granted before the tap, so that the permission is already there when the application is
      // told that its user has returned. The page is never really left, hence the event sent by
      // hand below.
      await page.evaluate(() => window.sandboxPhone.set({ notifications: 'granted' }))
      await (await lit(page, page.locator('.selectBox .confirm'))).tap()
      // Back from the phone's settings.
      await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    },
  })
  expect(await read(page, '/remind/getRemindList1')).toHaveLength(1)
})

test('a save that fails is not the end of it, a reload begins with an empty form, and "退出" ends the tour', async () => {
  const page = await begin('0', '/remindMeds', '添加第一条提醒')
  // Stands in for the act of the save step. It leaves the tour by "退出", which removes the step, so
  // the loop in play sees the change and ends.
  const failsOnce = async () => {
    await fail(page, '/remind/addRemind')
    await page.locator('.button_box > .addButton').tap()
    // The page is free again, and a second tap on what is lit saves.
    await page.locator('.tour .hold').waitFor({ state: 'detached' })
    // A failed save must not count as done: the tour stays at this step and does not go on to the
    // next.
    expect(await placeOf(page)).toBe('save')
    await page.reload()
    // After the reload the typed name is lost, so the tour has to start again at the name and not
    // at saving, where the form would be empty.
    await bubble(page).getByText('药名信息').waitFor()
    expect(await page.locator('#medicineRef').inputValue()).toBe('')
    await bubble(page).getByRole('button', { name: '退出' }).tap()
  }
  await play(page, { ...medicine, save: failsOnce })
  expect(await page.locator('.tour').count()).toBe(0)
})

test('Back closes the card that a tour begins with', async () => {
  // No action is passed, so the welcome card stays open for Back to close.
  const page = await begin('0', '/remindMeds')
  await page.locator('.tour .welcome').waitFor()
  await page.goBack()
  await page.locator('.tour').waitFor({ state: 'detached' })
  // The router takes the step forward again.
  await page.waitForURL(/#\/remindMeds/)
})

test('every step was passed', () => {
  // Lists the names that are missing, so that a failure tells which steps no test has reached. Run
  // alone, this test fails, as the set is then empty.
  expect(Object.keys(steps).filter((name) => !passed.has(name))).toEqual([])
})
