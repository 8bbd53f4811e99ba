import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { PhoneUser } from './support/person'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

const LIST = 'dailyCheckIndex'
const FORM = 'dailyCheckPeopleRegister'
const NAME = '冯新来'

let server: SampleServer
let engineer: PhoneUser
let contractor: PhoneUser

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(['13800000001', '13800000003'].map((number) => TestPhone.signedIn(server, number)))
  const photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 800, height: 600 })
  ;[engineer, contractor] = phones.map((phone) => new PhoneUser(phone, photo)) as [PhoneUser, PhoneUser]
})

afterAll(async () => {
  await Promise.all([engineer, contractor].map(({ phone }) => phone.close()))
  await server.close()
})

/** The number of workers on a tab. Waits for it, since it may come later than the rows. */
const countOn = async (list: Frame, tab: string) =>
  Number(/\((\d+)\)/.exec(await list.getByRole('tab', { name: new RegExp(`${tab}.*\\d`) }).innerText())![1])

/** The figures of a material: needed, in stock, and missing. */
const figures = (page: Frame, material: string) =>
  page.locator('section').filter({ hasText: material }).locator('dd').allInnerTexts()

async function register() {
  await contractor.phone.page.getByRole('button', { name: '人员登记' }).click()
  const form = await contractor.page(FORM)
  await contractor.addPhoto(form.locator('.pic-add').first(), FORM)
  const fields = { 需与证件姓名一致: NAME, 请输入准确手机号: '13712345678', 请输入准确证件号码: '42010119800101776X' }
  for (const [placeholder, text] of Object.entries(fields)) await form.getByPlaceholder(placeholder).fill(text)
  const pick = async (field: string) => {
    await form.getByRole('button', { name: field }).click()
    await form.getByRole('dialog', { name: field }).getByRole('button', { name: '确认' }).click()
  }
  for (const field of ['工种', '出发地', '出行日期']) await pick(field)
  await form.getByRole('button', { name: '交通工具' }).click()
  await (await contractor.phone.view('list')).getByText('自驾').click()
  for (const question of [/^14天内是否在湖北/, /^14天内有无接触/, /^14天内是否出现/]) {
    await form.getByRole('group', { name: question }).getByRole('button', { name: '否' }).click()
  }
  await form.getByPlaceholder('请输入体温').fill('36.555')
  await form.getByRole('button', { name: '提交' }).click()
  await contractor.phone.waitForToast('体温请输入数字或小数')
  await form.getByPlaceholder('请输入体温').fill('36.5')
  const reports = form.locator('.van-cell').filter({ hasText: '健康报告等' }).last()
  for (let photo = 0; photo < 2; photo++) await contractor.addPhoto(reports, FORM)
  await form.getByRole('button', { name: '提交' }).click()
  await contractor.phone.inFront(LIST)
}

const search = (list: Frame) => list.getByPlaceholder('请输入姓名/手机号/身份号后四位').fill('776X')

/** Registers a worker, records his fever and his recovery. Returns how many workers are back on the site. */
async function careForWorker(): Promise<number> {
  const list = await contractor.open(LIST)
  await list.getByRole('listitem').first().waitFor()
  const [all, ill] = [await countOn(list, '全部'), await countOn(list, '异常人员')]
  await register()
  await list.getByRole('tab', { name: `(${all + 1})` }).waitFor()

  const others = await engineer.open(LIST)
  await search(others)
  const row = engineer.rows(others, NAME)
  await row.getByText('今日测次：1次').waitFor()
  await row.getByRole('button', { name: '检测' }).click()
  await others.getByRole('button', { name: '确认' }).click()
  await engineer.phone.waitForToast('请选择体温')
  await others.getByRole('button', { name: '发烧37.3℃及以上' }).click()
  await others.getByRole('button', { name: '确认' }).click()
  await row.getByText('今日测次：2次').waitFor()
  await others.getByRole('tab', { name: `异常人员 (${ill + 1})` }).click()
  await row.getByText('异常', { exact: true }).waitFor()

  await list.getByRole('tab', { name: '异常人员' }).click()
  await search(list)
  await contractor.rows(list, NAME).getByRole('button').first().click()
  const detail = await contractor.page('dailyCheckDetail')
  await detail.getByText('查看体温检测记录').click()
  const records = await contractor.page('dailyCheckRecord')
  await contractor.rows(records, '发烧').getByRole('button', { name: '修改' }).click()
  await records.getByRole('button', { name: '正常37.3℃以下' }).click()
  await records.getByRole('button', { name: '确认' }).click()
  await contractor.rows(records, '正常').waitFor()
  await contractor.goBack('dailyCheckDetail')
  await detail.getByText('正常37.3℃以下').waitFor()
  await contractor.goBack(LIST)
  await contractor.rows(list, NAME).waitFor({ state: 'detached' })
  await list.getByRole('tab', { name: `异常人员 (${ill})` }).waitFor()
  await others.getByRole('tab', { name: '异常人员' }).click()
  await row.waitFor({ state: 'detached' })
  return all + 1 - (await countOn(list, '未返工'))
}

async function countStock(returned: number) {
  const days = await contractor.open('epmIndex')
  const count = async (stock: string, thermometers?: string) => {
    await contractor.tapTitleButton('添加')
    const form = await contractor.page('epmDetail')
    if (thermometers) await form.getByLabel('额温枪需求量').fill(thermometers)
    await form.getByLabel('一次性口罩库存量').fill(stock)
    await expect
      .poll(() => figures(form, '一次性口罩'))
      .toEqual([String(returned * 2), '', String(returned * 2 - Number(stock))])
    await form.getByRole('button', { name: '提交' }).click()
  }
  await count('100', '9')
  await contractor.phone.inFront('epmIndex')
  await days.getByText('一次性口罩').waitFor()
  await count('120')
  await contractor.answerDialog('提交')
  await contractor.phone.inFront('epmIndex')
  await days.getByText('120', { exact: true }).waitFor()
  await expect.poll(() => figures(days, '一次性口罩')).toEqual([returned * 2, 120, returned * 2 - 120].map(String))
  await expect.poll(() => figures(days, '额温枪')).toEqual(['9', '7', '2'])
}

async function disinfect() {
  const route = 'dailyDisinfectionIndex'
  const page = await contractor.open(route)
  await page.getByRole('button', { name: '添加食堂消杀记录' }).click()
  await contractor.addPhoto(page.getByRole('dialog').locator('.pic-add'), route)
  await page.getByPlaceholder('补充说明（非必填）').fill('餐后喷洒')
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByText('餐后喷洒').waitFor()

  const others = await engineer.open(route)
  const canteen = others.locator('section').filter({ hasText: '食堂' })
  await canteen.getByText('已消毒').waitFor()
  await canteen.getByRole('button', { name: '第1张' }).click()
  await engineer.phone.inFront('pictureView')
}

it('a new worker is registered and checked for fever, the need for masks includes him, and a disinfection is recorded', async () => {
  await countStock(await careForWorker())
  await disinfect()
})

it('a user who corrects a remark that was changed meanwhile chooses which version is kept', async () => {
  const correct = async (person: PhoneUser, remark: string) => {
    const list = await person.waitForList(await person.open(LIST))
    await search(list)
    await person.rows(list, NAME).getByRole('button').first().click()
    await (await person.page('dailyCheckDetail')).getByText('查看体温检测记录').click()
    const records = await person.page('dailyCheckRecord')
    await records.getByRole('button', { name: '修改' }).first().click()
    await records.getByPlaceholder('备注').fill(remark)
    return { records, confirm: () => records.getByRole('button', { name: '确认' }).click() }
  }
  const [mine, theirs] = [await correct(engineer, '午后复测'), await correct(contractor, '已复测')]
  await theirs.confirm()
  await theirs.records.getByText('已复测').waitFor()
  await mine.confirm()
  await (await engineer.phone.view('dialog')).getByText(/^高建军于.+修改了相同的内容/).waitFor()
  await engineer.answerDialog('以我的为准')
  await mine.records.getByText('午后复测').waitFor()
})
