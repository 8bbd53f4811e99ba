import { expect, it } from 'vitest'
import type { Shell } from '../shell/types'
import { PhoneUser } from './support/person'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

/** Stores files and rows until the phone is full. Returns the error name of each way of storing. */
async function fillUp() {
  const { phone } = window.parent as unknown as { phone: { connect(page: Window): Shell } }
  const { files, database, transfers } = phone.connect(window)
  const large = new Uint8Array(5_000_000)
  const nameOf = (storing: Promise<unknown>) =>
    storing.then(
      () => 'stored',
      ({ name }: Error) => name,
    )
  const file = await nameOf(files.write('_doc/large.bin', new Blob([large])))
  const fetched = await nameOf(transfers.download('/large', '_downloads/large.bin'))
  let row = 'stored'
  const table = { sql: 'CREATE TABLE IF NOT EXISTS t_filling (content)' }
  while (row === 'stored')
    row = await nameOf(database.run([table, { sql: 'INSERT INTO t_filling VALUES (?)', values: [large] }]))
  return [file, fetched, row]
}

it('a full phone reports files, downloads and rows that find no room, and its data can still be cleared', async () => {
  const server = await startSite()
  const phone = await TestPhone.signedIn(server)
  const person = new PhoneUser(phone)
  await phone.page.route('**/large', (route) => route.fulfill({ body: Buffer.alloc(5_000_000) }))
  // Waits for the synchronisation that begins after the start: it would use up the last free room.
  const workbench = await phone.view('console')
  await phone.page.waitForTimeout(3000)
  await workbench.getByRole('button', { name: '数据同步', exact: true }).waitFor()
  const { usage } = await phone.page.evaluate(() => navigator.storage.estimate())
  const session = await phone.context.newCDPSession(phone.page)
  await session.send('Storage.overrideQuotaForOrigin', { origin: SITE_ADDRESS, quotaSize: usage! + 500_000 })
  const isTold = phone.waitForToast('手机存储空间不足，请清理空间后重试')
  const filled = await workbench.evaluate(fillUp)
  expect(filled).toEqual(['QuotaExceededError', 'QuotaExceededError', 'QuotaExceededError'])
  await isTold
  // Adds some free room, as if the user had deleted a photo: without any, the database can't always finish its log.
  await session.send('Storage.overrideQuotaForOrigin', { origin: SITE_ADDRESS, quotaSize: usage! + 2_000_000 })
  const settings = await person.open('setting')
  await settings.getByText('清除数据缓存').click()
  await person.answerDialog('确定')
  await phone.waitForToast('已清除所有缓存')
  await phone.close()
  await server.close()
})
