/*
 * Checks what pages on the phone do when data arrives late: once after the network was off, and
 * once while the user types in a form above the reloading page. The tests share one server, but
 * each signs in a phone of its own and closes it at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { PhoneUser } from './support/person'
import { startSite, TestPhone } from './support/site'

const LETTERS = '钢筋间距不符合图纸要求'.repeat(10)

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

test('a list opened without a network loads when there is one, but not before the page over it has closed', async () => {
  const user = new PhoneUser(await TestPhone.signedIn(server, '13800000003'))
  const { context } = user.phone
  await context.setOffline(true)
  const list = await user.open('visaIndex')
  await list.getByText('当前无可用网络').waitFor()
  const rows = list.getByRole('listitem')
  await user.open('aboutMe')
  const requests: string[] = []
  // Listens before the network returns, so that a request sent at that very moment is caught too.
  context.on('request', (request) => requests.push(request.url()))
  await context.setOffline(false)
  // A request that must not come cannot be awaited, so the test gives it a second to appear.
  await user.phone.page.waitForTimeout(1000)
  expect(requests.filter((url) => url.includes('EngineeringContact'))).toEqual([])
  await user.goBack('#/visaIndex')
  await rows.first().waitFor()
  await user.phone.close()
})

test('a form loses no letter that is typed while a record below it loads again', async () => {
  const user = new PhoneUser(await TestPhone.signedIn(server))
  const list = await user.open('fieldInspection')
  await list.getByRole('listitem').getByRole('button').first().click()
  const record = await user.page('checkProblemDetail')
  const content = (await user.open('productFeedback')).getByRole('textbox').first()
  await content.click()
  server.faults.add({ action: 'CheckProblem/GetSingle', delay: 3000 })
  const response = user.phone.page.waitForResponse(/CheckProblem\/GetSingle/)
  await record.evaluate(() => window.EventUtil.trigger(window.EventUtil.ENUMS.REFRESH_LIST))
  // The 110 letters take at least 2.2 seconds at 20 ms each, so the typing goes on while the
  // delayed response is still pending.
  for (const letter of LETTERS) {
    await user.phone.page.keyboard.insertText(letter)
    await user.phone.page.waitForTimeout(20)
  }
  await response
  expect(await content.inputValue()).toBe(LETTERS)
  await user.phone.close()
})
