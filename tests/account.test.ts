import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakNetwork } from './support/brokenLine'
import type { PhoneWindow } from './support/phoneWindow'
import { startSite, TestPhone } from './support/site'

const NUMBER = '13800000002'

let server: SampleServer
let phone: TestPhone

/** Taps the button twice: the server sets the password at the first tap, but its response gets lost. */
async function submitTwice(button: Locator, action: string) {
  const mend = breakNetwork(server, { action, after: true })
  await button.click()
  await phone.waitForToast('网络错误')
  mend()
  await button.click()
}

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.start(server.url)
})

afterAll(async () => {
  await phone.close()
  await server.close()
})

test('a forgotten password is replaced with the code of a text message, even if the first response gets lost', async () => {
  const login = await phone.view('#/login')
  await login.getByRole('button', { name: '忘记密码？' }).click()
  await phone.inFront('#/forget')
  const page = await phone.view('#/forget')
  await page.getByPlaceholder('请输入手机号码').fill(NUMBER)
  await page.getByRole('button', { name: '发送验证码' }).click()
  await phone.waitForToast('发送成功，请注意接收短信')
  await page.getByText('秒重新发送').waitFor()
  const [sent] = (await (await fetch(`${server.url}/_test/codes`)).json()) as { code: string }[]
  await page.getByPlaceholder('请输入验证码').fill(sent!.code)
  await page.getByPlaceholder('请输入新密码').fill('tower2026')
  await page.getByPlaceholder('请再次输入密码').fill('tower2026')
  await submitTwice(page.getByRole('button', { name: '提交' }), 'Account/ForgetPassword')
  await phone.waitForToast('密码修改成功')
  await phone.inFront('#/login')
  await phone.signIn(NUMBER, 'tower2026')
  await phone.inFront('console')
})

test('a user who signs out and in again still has his unsent records', async () => {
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
  await (await phone.view('dialog.html')).getByRole('button', { name: '确定' }).click()
  await phone.inFront('#/login')
  await phone.waitUntil(async () => (window as PhoneWindow).phone.stack.views.length <= 2)

  const body = JSON.stringify({ Token: token })
  const check = await fetch(`${server.url}/MORV.Api.Admin/Account/CheckLogin`, { method: 'POST', body })
  expect(await check.json()).toMatchObject({ State: 4 })

  const login = await phone.view('#/login')
  await expect.poll(() => login.getByPlaceholder('请输入账号').inputValue()).toBe(NUMBER)
  await phone.signIn(NUMBER, 'tower2026')
  await phone.inFront('console')
  await (await phone.view('console')).getByText('1 条未上传').waitFor()
})

test('changing the password signs the user out on all of his phones, even if the first response gets lost', async () => {
  const other = await TestPhone.start(server.url)
  await other.signIn(NUMBER, 'tower2026')
  await other.inFront('console')
  await phone.open('changePassword')
  const page = await phone.view('#/changePassword')
  await page.getByPlaceholder('请输入原密码').fill('tower2026')
  await page.getByPlaceholder('请输入新密码').fill('crane2026')
  await page.getByPlaceholder('请再次输入密码').fill('crane2026')
  await submitTwice(page.getByRole('button', { name: '确定' }), 'Account/ResetPassword')
  await phone.waitForToast('修改成功')
  await phone.inFront('#/login')

  // The other phone learns of the new password from the response to its next request.
  void other
    .view('footerNav')
    .then((frame) => frame.getByRole('button', { name: '待办' }).click())
    .catch(() => undefined)
  await other.inFront('#/login')
  await other.signIn(NUMBER, 'crane2026')
  await other.inFront('console')
  await other.close()
})
