/*
 * Follows the photos of one case through upload, renaming and deletion by the owner, then looks at
 * the same screen as another member. Refused and lost answers are put in between, and after the
 * main steps the stored names are compared with what the screen shows. The steps build on each
 * other: each expects the photos that the one before has left.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush, goBack } from '@/shell/navigation/router.ts'
import { failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()
const names = () =>
  page
    .getByRole('textbox', { name: '照片名称' })
    .elements()
    .map((field) => (field as HTMLInputElement).value)

async function picture(name: string): Promise<File> {
  const canvas = new OffscreenCanvas(8, 8)
  // A picture that can really be decoded, not just a file with a matching type.
  canvas.getContext('2d')!.fillRect(0, 0, 4, 4)
  return new File([await canvas.convertToBlob()], name, { type: 'image/png' })
}

test('photos are added, named and deleted by the owner, and nobody loses what another has added meanwhile', async () => {
  await signInRegistered({ family: ['cases'] })
  const { id } = (await $get('/case/caseList', { type: 1 })).data!.find(({ caseName }) => caseName === '高血压随访')!
  // Reads the backend anew on each call, so it also sees what the screen doesn't know yet.
  const stored = async () => (await $get('/case/caseDetail', { id })).data!
  const storedNames = async () => (await stored()).casePhotoName.split(';')
  const query = { caseId: String(id) }
  await openScreen('/medicalRecordImg', query)
  await vi.waitFor(() => expect(names()).toEqual(['血脂四项化验单', '门诊病历']))
  const { casePhoto, casePhotoName } = await stored()
  // Stands for another member who adds a photo after the screen has read the case.
  await $post('/case/updateCase', {
    id,
    casePhoto: `${casePhoto};documents/other.svg`,
    casePhotoName: `${casePhotoName};照片1`,
  })

  // The change is stored but its answer is lost; storing it again would show as a doubled name
  // below.
  await failNext('/case/updateCase', { lost: true, done: true })
  await userEvent.upload(page.getByPlaceholder('用于拍摄或选择图片上传诊单信息'), [
    await picture('a.png'),
    await picture('b.png'),
  ])
  await message('添加成功')
  // The screen had not shown 照片1 yet, but its own uploads are numbered on the stored names and so
  // begin at 照片2.
  expect(await storedNames()).toEqual(['血脂四项化验单', '门诊病历', '照片1', '照片2', '照片3'])
  // The latest day first.
  await vi.waitFor(() => expect(names()).toHaveLength(5))

  await button('编辑').click()
  // The other member's key holds no upload time, so that photo stands at the end.
  const last = page.getByRole('textbox', { name: '照片名称' }).last()
  await expect.element(last).toHaveValue('照片1')
  // The ";" parts stored names; it has to come back as the full-width "；", or the names behind it
  // would shift.
  await last.fill('血糖;尿酸')
  await failNext('/case/updateCase', { code: 401, msg: '稍后再试' })
  await userEvent.keyboard('{Enter}')
  await message('稍后再试')
  // After a refusal the typed name stays in the field, so Enter can send it again.
  await expect.element(last).toHaveValue('血糖;尿酸')
  await last.click()
  await userEvent.keyboard('{Enter}')
  await message('修改成功')
  await expect.element(last).toHaveValue('血糖；尿酸')

  await failNext('/case/updateCase', { code: 401, msg: '网络繁忙' })
  await button('删除门诊病历').click()
  await message('网络繁忙')
  await expect.element(button('删除门诊病历')).toBeVisible()
  await button('删除门诊病历').click()
  await message('删除成功！')
  // The stored order is that of adding, not the latest-first order of the screen.
  expect(await storedNames()).toEqual(['血脂四项化验单', '血糖；尿酸', '照片2', '照片3'])

  goBack()
  await isAt('/remindMeds')
  await signInMother()
  await $routPush({ path: '/medicalRecordImg', query })
  // Waiting for the four photos first gives the missing buttons a meaning: an empty page would
  // lack them too.
  await vi.waitFor(() => expect(names()).toHaveLength(4))
  expect(button('编辑').elements()).toEqual([])
  expect(button('上传图片').elements()).toEqual([])
})
