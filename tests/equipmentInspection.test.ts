import { join } from 'node:path'
import { afterAll, beforeAll, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { ProblemUser } from './support/followUp'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let contractor: ProblemUser

beforeAll(async () => {
  server = await startSite()
  const phone = await TestPhone.signedIn(server, '13800000003')
  contractor = new ProblemUser(
    phone,
    await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 800, height: 600 }),
  )
})

afterAll(async () => {
  await contractor.phone.close()
  await server.close()
})

const FAULT = '起重力矩限制器失灵'

it("an equipment inspection opens the problem that it found, and its rectification shows in the project's list", async () => {
  const { phone } = contractor
  const project = await (
    await phone.view('console')
  ).evaluate(() => (JSON.parse(window.NativeUtil.storage<string>('NowProject')!) as { ProID: string }).ProID)
  const list = await contractor.open(`CEIReportByProject?projectId=${project}&title=滨江澜庭`)
  await contractor.rows(list, '物料提升机(3#楼)').getByText('预警').click()
  const machine = await contractor.page('CEIReportByDeviceInfo')
  await machine
    .getByText(/^\d{8}巡检记录$/)
    .first()
    .click()
  const record = await contractor.page('CEIReportByRecord')
  for (const [file, page, picture] of [
    ['.pdf', 'pdfVIew', 'canvas'],
    ['.jpg', 'pictureView', 'img'],
  ] as const) {
    await record.getByRole('button', { name: file }).click()
    await (await contractor.page(page)).locator(picture).first().waitFor()
    await contractor.goBack('#/CEIReportByRecord')
  }
  await record.getByRole('button', { name: '查看整改进度' }).click()
  await (await contractor.page('checkProblemDetail')).getByText(FAULT).first().waitFor()
  for (const page of ['#/CEIReportByRecord', '#/CEIReportByDeviceInfo', '#/CEIReportByProject'])
    await contractor.goBack(page)

  await list.getByRole('tab', { name: '整改问题' }).click()
  const problem = await contractor.openFrom(list, FAULT)
  await problem.getByRole('button', { name: '完成整改' }).click()
  await contractor.say('限制器已更换', true)
  await contractor.phone.inFront('#/CEIReportByProject')
  await contractor.rows(list, FAULT).getByText('待销项').waitFor()
})
