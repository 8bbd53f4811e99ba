import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakNetwork, countUploadedFiles } from './support/brokenLine'
import { writePhoto } from './support/photo'
import { ProblemForm } from './support/registration'
import { startSite, TestPhone } from './support/site'

/** Each photo is uploaded as two files: the picture, and a layer with its stamp. */
const FILES_OF_A_PHOTO = 2

let server: SampleServer
let phone: TestPhone

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.signedIn(server, '13800000001')
})

afterAll(async () => {
  await phone.close()
  await server.close()
})

async function fillIn(): Promise<ProblemForm> {
  const photo = await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 800, height: 600 })
  await phone.open('checkProblemAdd')
  const registration = await ProblemForm.waitFor(phone)
  for (let count = 0; count < 3; count++) await registration.takePhoto(photo)
  await registration.choosePlace('3层', '301')
  await registration.chooseItem('砌体工程', '墙体砌筑')
  await registration.chooseDescription('灰缝不饱满，透光')
  await registration.chooseRectifier('砺石建设工程有限公司', '高建军')
  await registration.chooseRetester('陈立群')
  await registration.chooseDeadline()
  return registration
}

/** The texts of the matching problems in the server's list. */
async function problems(): Promise<string[]> {
  await phone.open('fieldInspection')
  const list = await phone.view('#/fieldInspection')
  await list.getByRole('listitem').first().waitFor()
  return list.getByRole('listitem').filter({ hasText: '灰缝' }).allInnerTexts()
}

it('a problem whose upload breaks at the third photo sends only that photo again, even after a restart', async () => {
  let registration = await fillIn()
  const mend = breakNetwork(server, { action: 'ObjectStorage/POST', at: 2 * FILES_OF_A_PHOTO + 1 })
  await registration.submit()
  await phone.waitForToast('提交失败')
  await phone.waitUntilStored()
  await phone.kill()
  mend()

  phone = await TestPhone.start(server.url, { folder: phone.folder })
  await phone.inFront('console')
  await phone.open('draftList')
  await (await phone.view('#/draftList')).getByText('灰缝').click()
  registration = await ProblemForm.waitFor(phone)
  const files = countUploadedFiles(phone)
  const restore = breakNetwork(server, { action: 'CheckProblem/BatchCreate', after: true })
  await registration.submit()
  await phone.waitForToast('网络错误')
  // Until this message the form is still sending and ignores a second tap.
  await phone.waitForToast('提交失败')
  expect(files()).toBe(FILES_OF_A_PHOTO)

  // The server has the problem, but its response was lost. A correction that is sent now must replace the text there.
  restore()
  await registration.form.getByRole('textbox').first().fill('灰缝不饱满，两处透光')
  await registration.submit()
  await phone.waitForToast('提交成功')
  expect(files()).toBe(FILES_OF_A_PHOTO)
  const found = await problems()
  expect(found).toHaveLength(1)
  expect(found[0]).toContain('两处透光')
})
