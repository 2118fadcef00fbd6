/*
 * Plays a user's visits to the case list in a real browser page and then checks the outcome on the
 * screen, in local storage, in the phone's calendar or by asking the backend directly. Each test
 * signs in before it opens the screen. A failure is arranged with failNext just before the tap or
 * the opening that sends the request concerned, so that it meets that request and no earlier one.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Case } from '@/contract/case.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { goBack, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { storeVisit } from '../revisits/storeVisit.ts'

/**
 * A plain string matches any part of a button's name here, while the tabs below need the whole
 * name, count included.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name })
const tab = (name: string) => page.getByRole('tab', { name, exact: true })
/**
 * The same text may stand in several places, and an assertion on more than one match would fail,
 * hence the first.
 */
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()

/** Holds a finger on a case until its actions open. */
async function hold(name: string | RegExp): Promise<void> {
  await expect.element(button(name)).toBeVisible()
  const target = button(name).element()
  const touch = new Touch({ identifier: 1, target, clientX: 50, clientY: 50 })
  // A lifted finger is no longer among the touches, only among the changed ones, so touchend
  // passes an empty list.
  const at = (touches: Touch[]) => ({ bubbles: true, cancelable: true, touches, changedTouches: [touch] })
  target.dispatchEvent(new TouchEvent('touchstart', at([touch])))
  await new Promise((resolve) => setTimeout(resolve, 400))
  await expect.element(button('编辑')).toBeVisible()
  // The finger lifts only after the actions are open, so the touch can't count as a short tap.
  target.dispatchEvent(new TouchEvent('touchend', at([])))
}

test('cases that could not be read are not told as none, and an old one gets its owner as a member once', async () => {
  await signInRegistered({ family: ['cases'] })
  // One failed answer is enough: both kinds of cases are read together, and the reading counts as
  // failed when either is missing.
  await failNext('/case/caseList', { code: 1005 })
  await openScreen('/medicalRecord')
  await shows('诊籍没有加载出来')
  await button('重试').click()
  await shows('我创建的(2)')
  const old = (await $get('/case/caseList', { type: 1 })).data!.find(({ caseName }) => caseName === '小宝的湿疹')!
  // The owner is bound in the background after the list is shown, so the check repeats until the
  // backend has it.
  await vi.waitFor(async () => {
    const { userList, shareCaseRecordList } = (await $get('/case/caseDetail', { id: old.id })).data!
    expect(userList).toHaveLength(1)
    expect(shareCaseRecordList).toHaveLength(1)
  })
})

test('a search narrows both tabs, and a chosen filter outlives the screen', async () => {
  await signInRegistered({ family: ['cases'] })
  await openScreen('/medicalRecord')
  await shows('我创建的(2)')
  await button('搜索').click()
  await page.getByPlaceholder('搜索诊籍信息').fill(' 没有的 ')
  await shows('暂无搜索结果~')
  await button('取消').click()
  await button('筛选').click()
  await page.getByRole('radio', { name: '小宝' }).click()
  await button('确认').click()
  await shows('我创建的(1)')
  // What gets stored is the filter as applied: a name without any case would have been stored as
  // empty.
  expect(localStore.readJson('caseList')).toMatchObject({ username: '小宝', status: 0 })
})

test('who leaves a shared case loses it from his list once the backend agrees', async () => {
  await signInRegistered({ family: ['cases'] })
  await signInMother()
  await openScreen('/medicalRecord')
  await tab('与我共享的(1)').click()
  await hold(/高血压随访 复查/)
  await button('退出').click()
  await failNext('/case/deleteCaseUser', { code: 401, msg: '请稍后再试' })
  await button('确认').click()
  await shows('请稍后再试')
  // The case can be held again only if the refusal left it in the list.
  await hold(/高血压随访 复查/)
  await button('退出').click()
  await button('确认').click()
  await shows('与我共享的(0)')
})

test('a case is deleted after a question, with what the calendar holds of it, and one opens in the view chosen for it', async () => {
  await signInRegistered()
  const phone = hostedBy('Android')
  for (const caseName of ['湿疹', '感冒']) await $post('/case/addCase', { caseName })
  const [{ id: caseId }] = (await $get('/case/caseList', { type: 1 })).data!.filter(
    ({ caseName }) => caseName === '感冒',
  ) as [Case]
  const visit = {
    caseId,
    content: '复查',
    hospitalName: '',
    consultationTime: '2099-03-05 09:00:00',
    remindWay: '2',
    remindTime: '2099-03-05 09:00:00',
    remark: '',
  }
  await storeVisit(visit)
  expect(phone.calendar).toHaveLength(1)
  await openScreen('/medicalRecord')
  await hold(/感冒/)
  await button('删除').click()
  await shows('是否删除该诊籍?')
  // The deletion takes place but its answer is lost, so the screen has to notice that the case is
  // gone.
  await failNext('/case/deleteCase', { lost: true, done: true })
  await button('确认').click()
  await shows('我创建的(1)')
  // This proves something only after the count above has dropped, when the outcome is settled.
  await expect.element(page.getByText('服务器无响应')).not.toBeInTheDocument()
  await vi.waitFor(() => expect(phone.calendar).toEqual([]))
  const [left] = (await $get('/case/caseList', { type: 1 })).data!
  // The view is stored under the id of the remaining case and must be there before the tap that
  // opens it.
  localStore.writeJson('caseDefaultView', { [left!.id]: 'course' })
  await button(/湿疹/).click()
  await isAt('/caseCourse')
  expect(router.currentRoute.value.query.id).toBe(String(left!.id))
  goBack()
  await isAt('/medicalRecord')
})
