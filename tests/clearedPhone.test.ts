import { expect, it } from 'vitest'
import type { Shell } from '../shell/types'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

/** The storage that browsers clear for a site that is rarely used, or when the disk is nearly full. */
const STORED = 'file_systems,indexeddb,cache_storage,service_workers'

interface Page {
  DBUtils: { saveRecords(table: string, key: string, rows: object[]): Promise<void> }
}

const save = async (phone: TestPhone, saveLocalTime: number) =>
  (await phone.view('console')).evaluate(
    (key) =>
      (window as unknown as Page).DBUtils.saveRecords('t_local_check', 'saveLocalTime', [
        { saveLocalTime: key, ProblemType: 1, ProblemDescription: '外墙渗水' },
      ]).then(
        () => 'saved',
        ({ name }: Error) => name,
      ),
    saveLocalTime,
  )

const writeFile = async (phone: TestPhone) =>
  (await phone.view('console')).evaluate(() => {
    const { phone: host } = window.parent as unknown as { phone: { connect(page: Window): Shell } }
    return host
      .connect(window)
      .files.write('_doc/photo.jpg', new Blob(['photo']))
      .then(
        () => 'saved',
        ({ name }: Error) => name,
      )
  })

it('saving fails on a phone whose storage the browser has cleared, and the next start tells how much was lost', async () => {
  const server = await startSite()
  const phone = await TestPhone.signedIn(server)
  expect(await save(phone, 1)).toBe('saved')
  await phone.open('draftList')
  await (await phone.view('#/draftList')).getByText('浏览器可能会清除未提交的内容').waitFor()
  await phone.page.goBack()
  await phone.inFront('console')
  await (await phone.view('console')).getByRole('button', { name: '草稿 1' }).waitFor()

  const session = await phone.context.newCDPSession(phone.page)
  await session.send('Storage.clearDataForOrigin', { origin: SITE_ADDRESS, storageTypes: STORED })
  expect([await save(phone, 2), await writeFile(phone)]).toEqual(['ClearedError', 'ClearedError'])
  await phone.waitForToast('刚才的内容没有保存')

  await phone.page.reload()
  const notice = phone.page.getByRole('alert')
  await notice.getByText('其中 1 条没有上传的内容已经丢失').waitFor()
  await notice.getByRole('button').click()
  await phone.inFront('#/login')
  await phone.close()
  await server.close()
})

/** Closes the database's files, as a browser does while a phone sleeps for long. They can be opened again. */
const closeFiles = async (phone: TestPhone) =>
  Promise.all(
    phone.page.workers().map((worker) =>
      worker.evaluate(() => {
        interface Handle {
          close(): void
        }
        const {
          FileSystemSyncAccessHandle: { prototype },
        } = globalThis as unknown as {
          FileSystemSyncAccessHandle: { prototype: Record<string, (this: Handle, ...values: unknown[]) => unknown> }
        }
        const fresh = new WeakSet<object>()
        const file = FileSystemFileHandle.prototype as unknown as { createSyncAccessHandle(): Promise<object> }
        const { createSyncAccessHandle } = file
        file.createSyncAccessHandle = async function () {
          const handle = await createSyncAccessHandle.call(this)
          fresh.add(handle)
          return handle
        }
        for (const name of ['getSize', 'read', 'write', 'flush', 'truncate']) {
          const work = prototype[name]!
          prototype[name] = function (...values) {
            if (!fresh.has(this)) throw new DOMException('The file is closed', 'InvalidStateError')
            return work.apply(this, values)
          }
        }
      }),
    ),
  )

it('the database opens its files again after the browser has closed them, and saves all records', async () => {
  const server = await startSite()
  const phone = await TestPhone.signedIn(server)
  await closeFiles(phone)
  expect(await Promise.all([save(phone, 1), save(phone, 2)])).toEqual(['saved', 'saved'])
  await phone.page.reload()
  await phone.inFront('console')
  await (await phone.view('console')).getByRole('button', { name: '草稿 2' }).waitFor()

  await Promise.all(
    phone.page.workers().map((worker) =>
      worker.evaluate(() => {
        const {
          FileSystemSyncAccessHandle: { prototype },
        } = globalThis as unknown as { FileSystemSyncAccessHandle: { prototype: object } }
        Object.assign(prototype, {
          flush() {
            throw new DOMException('Something else', 'InvalidStateError')
          },
        })
      }),
    ),
  )
  // Must not be reported as a full phone: the user would delete data for nothing.
  expect(await save(phone, 3)).toBe('Error')
  await phone.close()
  await server.close()
})
