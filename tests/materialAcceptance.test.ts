import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakNetwork, countUploadedFiles } from './support/brokenLine'
import { DeliveryUser } from './support/deliveries'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

const [OWNER, SUPERVISOR, CONTRACTOR, COLLEAGUE] = ['13800000001', '13800000002', '13800000003', '13900000028']

let server: SampleServer
let photo: string
let contractor: DeliveryUser
let colleague: DeliveryUser
let supervisor: DeliveryUser
let owner: DeliveryUser

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(
    [CONTRACTOR, COLLEAGUE, SUPERVISOR, OWNER].map((number) => TestPhone.signedIn(server, number)),
  )
  photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  ;[contractor, colleague, supervisor, owner] = phones.map((phone) => new DeliveryUser(phone, photo)) as [
    DeliveryUser,
    DeliveryUser,
    DeliveryUser,
    DeliveryUser,
  ]
})

afterAll(async () => {
  await Promise.all([contractor, colleague, supervisor, owner].map(({ phone }) => phone.close()))
  await server.close()
})

const WHERE = '5#楼转换层'

it('the input for the arrival of an announced delivery survives a killed browser', async () => {
  await contractor.registerSample('细石混凝土')
  let list = await contractor.open('materialAcceptanceList')
  await contractor.announce(WHERE, { sample: '细石混凝土' })
  await contractor.rows(list, WHERE).filter({ hasText: '待到货确认' }).waitFor()

  let record = await colleague.openRecord(WHERE)
  await record.getByRole('spinbutton').first().fill('31.5')
  await colleague.photograph('材料全景', '标识牌')
  await colleague.note('两车，均已过磅')
  await colleague.goBack('materialAcceptanceList')
  const { folder } = colleague.phone
  await colleague.phone.kill()
  colleague = new DeliveryUser(await TestPhone.start(server.url, { folder }), photo)
  await colleague.phone.inFront('console')

  record = await colleague.openRecord(WHERE)
  await expect.poll(() => record.getByPlaceholder('补充说明').first().inputValue()).toBe('两车，均已过磅')
  await expect.poll(() => record.getByRole('button', { name: '第1张', exact: true }).count()).toBe(2)
  await record.getByRole('button', { name: '到货确认' }).click()
  await record.getByText('实收数：31.5 m³').waitFor()
  await colleague.goBack('materialAcceptanceList')
  list = await colleague.page('materialAcceptanceList')
  await colleague.rows(list, WHERE).filter({ hasText: '待监理验收' }).waitFor()
  // A colleague has confirmed the arrival: the recipient has no to-do left.
  await contractor.goBack('console')
  await expect.poll(async () => contractor.rows(await contractor.openTodos(), WHERE).count()).toBe(0)
})

it('a delivery is rejected from a draft that was written without a network, leaves the site and is replaced', async () => {
  await supervisor.openTodo(WHERE)
  let form = await supervisor.begin('验收不合格并申请退场')
  await supervisor.write('骨料粒径超标', 1)
  await supervisor.phone.context.setOffline(true)
  await supervisor.tapTitleButton('提交')
  await supervisor.answerDialog('确定')
  await supervisor.phone.waitForToast('当前无可用网络')
  await form.getByRole('button', { name: '暂存草稿' }).click()
  await supervisor.page('materialAcceptanceDetail')
  await supervisor.phone.context.setOffline(false)
  await supervisor.goBack('needHandle')
  const drafts = await supervisor.open('draftList')
  await drafts.getByText('骨料粒径超标').click()
  form = await supervisor.page('materialAcceptanceChildCommit')
  await expect.poll(() => form.getByRole('button', { name: '第1张', exact: true }).count()).toBe(1)
  await supervisor.send('draftList')
  await drafts.getByText('骨料粒径超标').waitFor({ state: 'detached' })
  await supervisor.goBack('needHandle')
  await expect.poll(async () => supervisor.rows(await supervisor.openTodos(), WHERE).count()).toBe(0)

  let record = await owner.openTodo(WHERE)
  await owner.begin('验收不合格 - 退场')
  await owner.send()
  await record.getByText('同意退场：').waitFor()
  await owner.goBack('needHandle')
  await expect.poll(async () => owner.rows(await owner.openTodos(), WHERE).count()).toBe(0)

  record = await contractor.openRecord(WHERE)
  await contractor.tapAction('materialAcceptanceDetail', '重新供货')
  await contractor.answerDialog('确定')
  await record.getByRole('button', { name: '到货确认' }).waitFor()
  await contractor.page('materialAcceptanceDetail')
  await contractor.goBack('materialAcceptanceList')
  const batches = contractor.rows(await contractor.page('materialAcceptanceList'), WHERE)
  await batches.filter({ hasText: '第2批' }).filter({ hasText: '待到货确认' }).waitFor()
  await expect.poll(() => batches.filter({ hasText: '已退场' }).count()).toBe(1)
})

it('a second batch keeps its counted quantities when it is sent back, and passes after its first laboratory test has failed', async () => {
  const BATCH = '第2批'
  const arrive = async (counted: string[] = []) => {
    const record = await contractor.openRecord(BATCH)
    for (const [line, quantity] of counted.entries()) await record.getByRole('spinbutton').nth(line).fill(quantity)
    await contractor.photograph('材料全景', '标识牌')
    const arrivals = record.getByText('到货确认：')
    const before = await arrivals.count()
    await record.getByRole('button', { name: '到货确认' }).click()
    await arrivals.nth(before).waitFor()
    expect(await record.getByText('实收数').allInnerTexts()).toEqual(['实收数：31.8 m³', '实收数：0 m³'])
    await contractor.goBack('materialAcceptanceList')
  }
  await arrive(['31.8', '0'])
  let record = await supervisor.openTodo(BATCH)
  await supervisor.begin('打回重新报验')
  await supervisor.tapTitleButton('提交')
  await supervisor.phone.waitForToast('请输入打回原因')
  await supervisor.write('缺少检测报告')
  await supervisor.send()
  await record.getByText('打回重新报验：').waitFor()
  await supervisor.goBack('needHandle')

  await arrive()
  record = await supervisor.openTodo(BATCH)
  const form = await supervisor.begin('验收合格')
  await form.getByRole('switch', { name: '是否需要送检' }).click()
  await supervisor.write('资料齐全', 1)
  await supervisor.send()
  await record.getByText('初验合格：').waitFor()

  await owner.openTodo(BATCH)
  await owner.begin('验收合格')
  await owner.write('', 1)
  await owner.send()

  await supervisor.enterTest('送检不合格并二次送检')
  await record.getByRole('button', { name: '送检不合格并二次送检' }).waitFor({ state: 'detached' })
  await supervisor.enterTest('送检合格')
  await record.getByRole('button', { name: '送检合格' }).waitFor({ state: 'detached' })
  await supervisor.goBack('needHandle')

  const list = await owner.open('materialAcceptanceList')
  await owner.rows(list, BATCH).filter({ hasText: '验收合格' }).filter({ hasText: '送检合格' }).waitFor()
  await expect.poll(async () => supervisor.rows(await supervisor.openTodos(), BATCH).count()).toBe(0)
})

it('an arrival without an acceptor asks for one first, and is recorded once even if the network breaks twice', async () => {
  const RECORD = 'materialAcceptanceDetail'
  const MISSING = 'materialAcceptanceMakeUp'
  await colleague.goBack('console')
  const record = await colleague.openRecord('工字钢')
  await colleague.photograph('材料全景', '标识牌', '送货单')
  const confirm = () => record.getByRole('button', { name: '到货确认' }).click()
  await confirm()
  await colleague.choosePerson(MISSING, '建设单位验收人', '周敏')
  await colleague.tapTitleButton('提交')
  await colleague.page(RECORD)

  const files = countUploadedFiles(colleague.phone)
  const hears = (text: string) => colleague.phone.waitForToast(text)
  let mend = breakNetwork(server, { action: 'ObjectStorage/POST', at: 2 })
  await confirm()
  await hears('当前网络状态较差，上传失败，请稍后再提交')
  mend()
  mend = breakNetwork(server, { action: 'MaterialAcceptance/ArrivalConfirm', after: true })
  await colleague.page(RECORD)
  await confirm()
  await hears('提交失败')
  mend()
  await colleague.page(RECORD)
  await confirm()
  await record.getByText('到货确认：').waitFor()
  expect([
    files(),
    await record.getByText('到货确认：').count(),
    await record.getByRole('button', { name: /^第\d张$/ }).count(),
  ]).toEqual([3, 1, 3])
})
