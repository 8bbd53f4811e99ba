import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => { server = await startSite() })
afterAll(() => server.close())

async function signedIn(number: string, password = 'site2026') {
  const phone = await TestPhone.start(server.url)
  await phone.signIn(number, password)
  await phone.inFront('console')
  return phone
}

const answer = async (phone: TestPhone, button: string) => {
  await (await phone.view('dialog.html')).getByRole('button', { name: button }).click()
}

test('a forgotten password is replaced with the code of a text message', async () => {
  const phone = await TestPhone.start(server.url)
  const login = await phone.view('#/login')
  await login.getByRole('button', { name: '忘记密码？' }).click()
  await phone.inFront('#/forget')
  const page = await phone.view('#/forget')
  await page.getByPlaceholder('请输入手机号码').fill('13800000002')
  await page.getByRole('button', { name: '发送验证码' }).click()
  await phone.page.getByText('发送成功，请注意接收短信').waitFor()
  await page.getByText('秒重新发送').waitFor()
  const [sent] = await (await fetch(`${server.url}/_test/codes`)).json() as { code: string }[]
  await page.getByPlaceholder('请输入验证码').fill(sent!.code)
  await page.getByPlaceholder('请输入新密码').fill('tower2026')
  await page.getByPlaceholder('请再次输入密码').fill('tower2026')
  await page.getByRole('button', { name: '提交' }).click()
  await phone.inFront('#/login')
  await phone.signIn('13800000002', 'tower2026')
  await phone.inFront('console')
  await phone.close()
})

test('whoever signs out and in again finds the work where it was', async () => {
  const phone = await signedIn('13800000001')
  const workbench = await phone.view('console')
  await workbench.getByRole('button', { name: '数据同步', exact: true }).waitFor()
  const token = await workbench.evaluate(async () => {
    const { DBUtils, NativeUtil } = window as unknown as {
      DBUtils: { saveRecords(table: string, key: string, rows: object[]): Promise<void> }
      NativeUtil: { storage(key: string): string }
    }
    await DBUtils.saveRecords('t_local_check', 'saveLocalTime', [{ saveLocalTime: 1, missionStatus: 200 }])
    return NativeUtil.storage('UserToken')
  })
  await phone.open('setting')
  await (await phone.view('#/setting')).getByRole('button', { name: '退出登录' }).click()
  await answer(phone, '确定')
  await phone.inFront('#/login')
  await phone.until(async () => (window as unknown as { phone: { stack: { views: object[] } } }).phone.stack.views.length <= 2)

  const body = JSON.stringify({ Token: token })
  const check = await fetch(`${server.url}/MORV.Api.Admin/Account/CheckLogin`, { method: 'POST', body })
  expect(await check.json()).toMatchObject({ State: 4 })

  const login = await phone.view('#/login')
  expect(await login.getByPlaceholder('请输入账号').inputValue()).toBe('13800000001')
  await phone.signIn('13800000001', 'site2026')
  await phone.inFront('console')
  await (await phone.view('console')).getByText('1 条未上传').waitFor()
  await phone.close()
})

test('a changed password ends the login here and on another phone', async () => {
  const [phone, other] = await Promise.all([signedIn('13800000003'), signedIn('13800000003')])
  await phone.open('changePassword')
  const page = await phone.view('#/changePassword')
  await page.getByPlaceholder('请输入原密码').fill('site2026')
  await page.getByPlaceholder('请输入新密码').fill('tower2026')
  await page.getByPlaceholder('请再次输入密码').fill('tower2026')
  await page.getByRole('button', { name: '确定' }).click()
  await phone.inFront('#/login')

  // The next request that the other phone makes tells it.
  void other.view('footerNav').then((frame) => frame.getByRole('button', { name: '待办' }).click()).catch(() => undefined)
  await other.inFront('#/login')
  await other.signIn('13800000003', 'tower2026')
  await other.inFront('console')
  await Promise.all([phone.close(), other.close()])
})
