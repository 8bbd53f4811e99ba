import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakLine, countFiles } from './support/brokenLine'
import { writePhoto } from './support/photo'
import { Registration } from './support/registration'
import { startSite, TestPhone } from './support/site'

/** A photo is stored together with the layer that bears its stamp. */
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

async function fillIn(): Promise<Registration> {
  const photo = await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 800, height: 600 })
  await phone.open('checkProblemAdd')
  const registration = await Registration.on(phone)
  for (let count = 0; count < 3; count++) await registration.takePhoto(photo)
  await registration.choosePlace('3层', '301')
  await registration.chooseItem('砌体工程', '墙体砌筑')
  await registration.chooseDescription('灰缝不饱满，透光')
  await registration.chooseRectifier('砺石建设工程有限公司', '高建军')
  await registration.chooseRetester('陈立群')
  await registration.chooseDeadline()
  return registration
}

/** The texts of the problems on the server. */
async function problems(): Promise<string[]> {
  await phone.open('fieldInspection')
  const list = await phone.view('#/fieldInspection')
  await list.getByRole('listitem').first().waitFor()
  return list.getByRole('listitem').filter({ hasText: '灰缝' }).allInnerTexts()
}

it('when the line breaks at the third photo, only that one goes up again, after a restart too', async () => {
  let registration = await fillIn()
  const mend = breakLine(server, { action: 'ObjectStorage/POST', at: 2 * FILES_OF_A_PHOTO + 1 })
  await registration.submit()
  await phone.hears('提交失败')
  await phone.stored()
  await phone.kill()
  mend()

  phone = await TestPhone.start(server.url, { folder: phone.folder })
  await phone.inFront('console')
  await phone.open('draftList')
  await (await phone.view('#/draftList')).getByText('灰缝').click()
  registration = await Registration.on(phone)
  const files = countFiles(phone)
  const restore = breakLine(server, { action: 'CheckProblem/BatchCreate', after: true })
  await registration.submit()
  await phone.hears('网络错误')
  // Before the form has said so itself, it still sends and takes no second tap.
  await phone.hears('提交失败')
  expect(files()).toBe(FILES_OF_A_PHOTO)

  // The server has it, which nobody here knows: what is corrected now counts.
  restore()
  await registration.form.getByRole('textbox').first().fill('灰缝不饱满，两处透光')
  await registration.submit()
  await phone.hears('提交成功')
  expect(files()).toBe(FILES_OF_A_PHOTO)
  const found = await problems()
  expect(found).toHaveLength(1)
  expect(found[0]).toContain('两处透光')
})
