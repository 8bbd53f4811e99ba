import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { FollowUp } from './support/followUp'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let phone: TestPhone
let photo: string

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.signedIn(server, '13800000001')
  photo = await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 1600, height: 1200 })
})

afterAll(async () => {
  await phone.close()
  await server.close()
})

async function killAndRestart() {
  await phone.stored()
  await phone.kill()
  phone = await TestPhone.start(server.url, { folder: phone.folder })
  await phone.inFront('console')
}

async function hearOfEntry() {
  const notice = await phone.view('dialog')
  await notice.getByText('再次打开原来的页面就能继续填写').waitFor()
  await notice.getByRole('button', { name: '知道了' }).click()
  await phone.inFront('console')
}

it('feedback stands in its form again', async () => {
  await phone.open('productFeedback')
  const form = await phone.view('#/productFeedback')
  await form.getByPlaceholder('请描述遇到的问题或您的建议').fill('地图打开后闪退')

  await killAndRestart()
  await hearOfEntry()
  await phone.open('productFeedback')
  await (await phone.view('dialog')).getByRole('button', { name: '继续填写' }).click()
  await phone.inFront('#/productFeedback')
  const content = (await phone.view('#/productFeedback')).getByPlaceholder('请描述遇到的问题或您的建议')
  expect(await content.inputValue()).toBe('地图打开后闪退')
  await phone.page.goBack()
  await (await phone.view('dialog')).getByRole('button', { name: '继续退出' }).click()
  await phone.inFront('console')
})

it('a change order that has no draft yet stands in its form again', async () => {
  const name = () => phone.view('#/addProjectContact').then((form) => form.getByPlaceholder('必填，60字内'))
  await phone.open('addProjectContact')
  await (await name()).fill('屋面女儿墙加高')

  await killAndRestart()
  await hearOfEntry()
  await phone.open('addProjectContact')
  await (await phone.view('dialog')).getByRole('button', { name: '继续填写' }).click()
  await phone.inFront('#/addProjectContact')
  expect(await (await name()).inputValue()).toBe('屋面女儿墙加高')
  await phone.page.goBack()
  await (await phone.view('dialog')).getByRole('button', { name: '继续退出' }).click()
  await phone.inFront('console')
})

it('a photo that was open in the editor is in the draft of its form', async () => {
  await phone.open('checkProblemAdd')
  const form = await phone.view('#/checkProblemAdd')
  await form.getByRole('button', { name: '添加', exact: true }).click()
  const camera = phone.page.waitForEvent('filechooser')
  await (await phone.view('meunList')).getByText('拍摄').click()
  await (await camera).setFiles(photo)
  await phone.inFront('#/cameraDoodle')

  await killAndRestart()
  await phone.open('draftList')
  await (await phone.view('#/draftList')).getByRole('listitem').last().click()
  await phone.inFront('#/checkProblemAdd')
  await (await phone.view('#/checkProblemAdd')).getByRole('button', { name: '第1张', exact: true }).waitFor()
  await phone.page.goBack()
  await (await phone.view('dialog')).getByRole('button', { name: '继续退出' }).click()
  await phone.inFront('#/draftList')
  await phone.page.goBack()
})

it('an unsent answer stands in its form again, with its photo', async () => {
  const answer = '脚手架明天才能搭好'
  const person = new FollowUp(phone, photo)
  await person.openTodo('厨房地漏高于地面')
  await person.choose('问题沟通')
  await person.write('problemChildCommit', answer, true)

  await killAndRestart()
  await hearOfEntry()
  const again = new FollowUp(phone, photo)
  await again.openTodo('厨房地漏高于地面')
  await again.choose('问题沟通')
  await (await phone.view('dialog')).getByRole('button', { name: '继续填写' }).click()
  await phone.inFront('#/problemChildCommit')
  const form = await phone.view('#/problemChildCommit')
  await form.getByRole('button', { name: '第1张', exact: true }).waitFor()
  expect(await form.getByRole('textbox').inputValue()).toBe(answer)
})
