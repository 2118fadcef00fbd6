/*
 * Tests the suggestions under the medicine name field: how they grow on scrolling, when they go,
 * and where they lie on a low screen. The tests sign in a visitor, and some prepare the reply to
 * the next search before the step that sends it. Where the field stands without other buttons, the
 * page's buttons are the suggestions, so reading or counting them tells what is offered.
 */
import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { answerNext, failNext, signInVisitor } from '../../../tests/setup/account.ts'
import MedicineNameField from './MedicineNameField.vue'

test('whoever scrolls on through the suggestions misses no name, also after a failure', async () => {
  await signInVisitor()
  const names = Array.from({ length: 60 }, (_, at) => `药片${at}`)
  const answer = (from: number) =>
    answerNext('/medicine/searchByNameDistinct', {
      searchList: [],
      drugList: names.slice(from, from + 20).map((drugName) => ({ drugName })),
      allResults: names.length,
    })
  const shown = () =>
    page
      .getByRole('button')
      .elements()
      .map((button) => button.textContent)
  await render(MedicineNameField, { props: { modelValue: '' } })
  await page.getByRole('textbox').click()
  // The focus itself starts a search. Its names must be there first, or it could take the reply
  // meant for the typed text.
  await expect.poll(shown).not.toEqual([])
  await answer(0)
  await page.getByRole('textbox').fill('药片')
  await expect.poll(shown).toEqual(names.slice(0, 20))

  const menu = document.querySelector('.option-menu')!
  // Three events in one go, as a real scroll sends many. `loadMore` lets the first through and
  // holds back the others while it waits; else page 2 would be read three times and the page
  // number raised by three, past page 3.
  const scrollOn = () => {
    for (let event = 0; event < 3; event++) {
      menu.scrollTop = menu.scrollHeight
      menu.dispatchEvent(new Event('scroll'))
    }
  }
  await failNext('/medicine/searchByNameDistinct', { status: 500 })
  scrollOn()
  await expect.element(page.getByText('服务器内部错误，请稍后重试')).toBeVisible()
  // The failed read left the page number at 1, so the same names, 20 to 39, are asked for again.
  await answer(20)
  scrollOn()
  await expect.poll(shown).toEqual(names.slice(0, 40))
})

test("the suggestions go when the keyboard's key leads on to the next field", async () => {
  await signInVisitor()
  await render({
    components: { MedicineNameField },
    template: '<MedicineNameField model-value="" /><input aria-label="余量" />',
  })
  await page.getByRole('textbox', { name: '药名' }).click()
  await expect.poll(() => page.getByRole('button').elements().length).toBeGreaterThan(0)
  ;(page.getByRole('textbox', { name: '余量' }).element() as HTMLElement).focus()
  await expect.element(page.getByRole('button').first()).not.toBeInTheDocument()
})

// With the empty text the model is set to what it already holds. A watcher on the value would see
// no change, yet the list must go.
test.each(['华法林', ''])(
  'the suggestions go when something else fills in the name, be it as it was: “%s”',
  async (read) => {
    await signInVisitor()
    await render({
      components: { MedicineNameField },
      data: () => ({ name: '', read }),
      template: `<MedicineNameField v-model="name"><i aria-label="扫描" @click="name = read">扫</i></MedicineNameField>`,
    })
    await page.getByRole('textbox', { name: '药名' }).click()
    await expect.poll(() => page.getByRole('button').elements().length).toBeGreaterThan(0)
    await page.getByLabelText('扫描').click()
    await expect.element(page.getByRole('button').first()).not.toBeInTheDocument()
  },
)

test('above the keyboard the suggestions lie between their field and the buttons', async () => {
  await signInVisitor()
  const names = Array.from({ length: 20 }, (_, at) => ({ drugName: `药片${at}` }))
  await answerNext('/medicine/searchByNameDistinct', { searchList: [], drugList: names, allResults: 20 })
  await page.viewport(375, 420)
  // The page is shared with later tests, so the height comes back even if this one fails.
  onTestFinished(() => page.viewport(375, 812))
  await render({
    components: { MedicineNameField },
    template: `<main class="screen">
      <header class="title-bar" style="position: sticky; top: 0; height: 6rem">添加药物</header>
      <div style="padding: 14rem 0 40rem"><MedicineNameField model-value="药" /></div>
      <footer class="bottom-bar"><button class="main-button">保存</button></footer>
    </main>`,
  })
  const edge = (selector: string) => document.querySelector(selector)!.getBoundingClientRect()
  await page.getByRole('textbox').click()
  await expect.element(page.getByRole('button', { name: '药片0', exact: true })).toBeVisible()
  // Polled, as the field may have to scroll before the list fits; the checks below then measure
  // the settled layout.
  await expect.poll(() => edge('.option-menu').bottom).toBeLessThanOrEqual(edge('.bottom-bar').top)
  expect(edge('.option-menu').height).toBeGreaterThan(88)
  expect(edge('input').top).toBeGreaterThanOrEqual(edge('.title-bar').bottom)
})
