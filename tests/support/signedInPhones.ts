import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { samplePassword, startServer } from '../../server/start'
import { SITE, TestPhone } from './site'

const ROOT = join(import.meta.dirname, '../..')
const SHELF = join(ROOT, '.cache/phones')

/** The people who act in most tests. */
const NUMBERS = ['13800000001', '13800000002', '13800000003', '13800000004', '13800000006']

const sourcesOf = (folder: string) => readdirSync(join(ROOT, folder), { recursive: true, encoding: 'utf8' })
  .filter((name) => /\.tsx?$/.test(name))
  .map((name) => `${name} ${statSync(join(ROOT, folder, name)).mtimeMs}`)

/** Another build, another sample company or another day wants other phones. */
function currentKey(): string {
  const facts = [new Date().toDateString(), readFileSync(join(SITE, 'sw.js'), 'utf8'), ...sourcesOf('server')]
  return createHash('sha256').update(facts.join('\n')).digest('hex').slice(0, 16)
}

async function prepare(folder: string) {
  const server = await startServer({ port: 0, site: SITE, test: true, dataFolder: join(folder, 'data') })
  await Promise.all(NUMBERS.map(async (number) => {
    const phone = await TestPhone.start(server.url, { folder: join(folder, number) })
    await phone.signIn(number, samplePassword)
    await phone.inFront('console')
    // The first synchronisation runs by itself.
    await (await phone.view('console')).getByText('数据同步', { exact: true }).waitFor({ timeout: 120_000 })
    await phone.packageKept()
    await phone.context.close()
  }))
  await server.close()
}

/**
 * Signs the usual people in once for all test files, which begin with copies of their phones and of the company's data:
 * see `startSite` and `TestPhone.signedIn`.
 */
export default async function setup() {
  const shelf = join(SHELF, currentKey())
  process.env.SIGNED_IN_PHONES = shelf
  if (existsSync(shelf)) return
  rmSync(SHELF, { recursive: true, force: true })
  mkdirSync(SHELF, { recursive: true })
  const folder = mkdtempSync(join(SHELF, 'new-'))
  await prepare(folder)
  if (existsSync(shelf)) rmSync(folder, { recursive: true })
  else renameSync(folder, shelf)
}
