import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { ProblemUser } from './support/followUp'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'
import { SideStationUser } from './support/watching'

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
  await phone.waitUntilStored()
  await phone.kill()
  phone = await TestPhone.start(server.url, { folder: phone.folder })
  await phone.inFront('console')
}

it('a photo that was open in the editor when the browser was killed is in the draft of its form', async () => {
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
  await phone.inFront('#/draftList')
  await phone.page.goBack()
})

it('what was checked and measured at a side station before the browser was killed is in the draft of the record', async () => {
  const person = new SideStationUser(phone)
  const form = await person.begin(['主体结构', '混凝土工程', '楼板混凝土浇筑'], '1#楼-1', '2层')
  await form.getByRole('button', { name: '施工情况' }).click()
  const checks = await person.page('constructionDetail')
  await checks.getByRole('button', { name: '合格', exact: true }).nth(1).click()
  await checks.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await person.goBack('#/stationAdd')
  await form.getByRole('button', { name: '检测数据' }).click()
  await (await person.page('checkDataDescription')).getByLabel('坍落度', { exact: true }).fill('180')

  await killAndRestart()
  const later = new SideStationUser(phone)
  await later.rows(await later.open('stationManagementIndex'), '草稿').click()
  await expect.poll(() => later.cellText('施工情况')).toBe('待检查（1/6）')
  expect(await later.cellText('检测数据')).toBe('待检查（1/7）')
  await later.goBack('stationManagementIndex')
  await later.goBack('console')
})

it('the photo of an unsent comment is in the album after the browser was killed', async () => {
  const person = new ProblemUser(phone, photo)
  await person.openTodo('厨房地漏高于地面')
  await person.tapProblemAction('问题沟通')
  await person.write('problemChildCommit', '脚手架明天才能搭好', true)

  await killAndRestart()
  await (await phone.view('dialog')).getByText('上次有1张照片还没有保存，已放入“APP相册”').waitFor()
})
