import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

interface Globals {
  NativeUtil: { session(key: string, value: unknown): void; openPage(route: string, query: object): void }
  EventUtil: { on(event: string, listener: (event: unknown, lines: unknown) => void): void }
  answers: unknown[]
}

test('the line editor returns all invoice lines when they are saved, and nothing when the user goes back', async () => {
  const phone = await TestPhone.signedIn(server, '13800000001')
  const opener = await phone.view('#/index')
  await opener.evaluate(() => {
    const page = window as unknown as Globals
    page.answers = []
    page.EventUtil.on('LINES', (_event, lines) => page.answers.push(lines))
  })
  const line = (Name: string) => ({ Name, AssessAmount: '1200', TaxAmount: '156', TaxRate: '13', Remark: null })
  const open = async () => {
    await opener.evaluate((lines) => {
      const { NativeUtil } = window as unknown as Globals
      NativeUtil.session('ItemList', lines)
      NativeUtil.openPage('invoiceDetails', { parent: 'index', call: 'LINES' })
    }, ['钢筋', '水泥'].map(line))
    await phone.inFront('#/invoiceDetails')
    return phone.view('#/invoiceDetails')
  }
  const press = (name: string) => phone.page.getByRole('button', { name }).last().click()

  const left = await open()
  await left.getByRole('button', { name: '删除第1行' }).click()
  await press('返回')
  const question = await phone.view('dialog')
  await question.getByText('内容还没有保存').waitFor()
  await question.getByRole('button', { name: '继续退出' }).click()
  await phone.inFront('console')

  const editor = await open()
  await editor.getByRole('button', { name: '删除第1行' }).click()
  await editor.getByRole('button', { name: '添加明细行' }).click()
  const added = editor.getByRole('group', { name: '2.' })
  await added.getByLabel('产品或应税劳务名称').fill('吊车租赁')
  await added.getByLabel('金额(不含税)').fill('900.5')
  await added.getByLabel('税额').fill('0')
  // Acts as a phone that draws its keyboard over the page.
  const cover = (height: string) =>
    phone.page.evaluate((value) => document.documentElement.style.setProperty('--keyboard', value), height)
  await cover('400px')
  const room = () =>
    editor.evaluate(() => {
      const [field, foot] = [document.activeElement!, document.querySelector('.foot-bar')!]
      return foot.getBoundingClientRect().top - field.getBoundingClientRect().bottom
    })
  await expect.poll(room).toBeGreaterThan(0)
  await cover('0px')
  await press('保存')
  await phone.waitForToast('请输入完整内容,再保存')
  await added.getByRole('button', { name: '税率' }).click()
  await (await phone.view('list')).getByText('9%', { exact: true }).click()
  await added.getByText('9%').waitFor()
  await press('保存')
  await phone.inFront('console')
  await opener.waitForFunction(() => (window as unknown as Globals).answers.length)
  expect(await opener.evaluate(() => (window as unknown as Globals).answers)).toEqual([
    [line('水泥'), { Name: '吊车租赁', AssessAmount: '900.5', TaxAmount: '0', TaxRate: '9', Remark: null }],
  ])
  await phone.close()
})
