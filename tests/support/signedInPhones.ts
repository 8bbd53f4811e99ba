import { createHash } from 'node:crypto'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { samplePassword, startServer } from '../../server/start'
import { sharedSamplesFolder } from './copies'
import { BUILT_SITE, TestPhone } from './site'

const ROOT = join(import.meta.dirname, '../..')
const SHELF = join(ROOT, '.cache/phones')

/** Mobile numbers of the users who act in most tests. */
const NUMBERS = ['13800000001', '13800000002', '13800000003', '13800000004', '13800000006']

const sourcesOf = (folder: string) =>
  readdirSync(join(ROOT, folder), { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.tsx?$/.test(name))
    .map((name) => `${name} ${statSync(join(ROOT, folder, name)).mtimeMs}`)

/** Identifies the prepared phones. A new build, a changed server or another day gives a new key, and so new phones. */
function currentKey(): string {
  const facts = [new Date().toDateString(), readFileSync(join(BUILT_SITE, 'sw.js'), 'utf8'), ...sourcesOf('server')]
  return createHash('sha256').update(facts.join('\n')).digest('hex').slice(0, 16)
}

const textOf = (path: string) => (existsSync(path) ? readFileSync(path, 'utf8') : '')

/** Mobile numbers that the test files or arguments of this run mention: no other phones need to be prepared for it. */
function peopleOfThisRun(): string[] {
  const named = process.argv
    .slice(2)
    .map((argument) => {
      const test = /\.test\.ts$/.test(argument) ? textOf(argument) : ''
      const helpers = [...test.matchAll(/from '\.\/support\/(\w+)'/g)].map(([, name]) =>
        textOf(join(import.meta.dirname, `${name}.ts`)),
      )
      return [argument, test, ...helpers].join('\n')
    })
    .join('\n')
  const people = NUMBERS.filter((number) => named.includes(number))
  return people.length ? people : NUMBERS
}

async function prepare(folder: string, numbers: string[]) {
  const options = { port: 0, site: BUILT_SITE, test: true, dataFolder: join(folder, 'data') }
  const server = await startServer({ ...options, samples: sharedSamplesFolder(folder) })
  await Promise.all(
    numbers.map(async (number) => {
      const phone = await TestPhone.start(server.url, { folder: join(folder, number) })
      await phone.signIn(number, samplePassword)
      await phone.inFront('console')
      // Waits for the end of the first synchronisation, which starts by itself.
      await (await phone.view('console')).getByText('数据同步', { exact: true }).waitFor()
      await phone.waitUntilCached()
      await phone.context.close()
    }),
  )
  await server.close()
  // A server tidies its journals when it starts. Done here, this takes no time from the tests.
  await (await startServer(options)).close()
}

async function prepareMissingPhones() {
  const shelf = join(SHELF, currentKey())
  process.env.SIGNED_IN_PHONES = shelf
  const missing = peopleOfThisRun().filter((number) => !existsSync(join(shelf, number)))
  if (!missing.length) return
  if (!existsSync(shelf)) {
    rmSync(SHELF, { recursive: true, force: true })
    mkdirSync(SHELF, { recursive: true })
  }
  const folder = mkdtempSync(join(SHELF, 'new-'))
  if (existsSync(shelf)) cpSync(shelf, folder, { recursive: true })
  await prepare(folder, missing)
  rmSync(shelf, { recursive: true, force: true })
  renameSync(folder, shelf)
}

/**
 * Signs the usual users in once. All browser tests start with copies of their phones and of the server's data. Returns
 * a function that deletes the copies at the end: Vitest ends the tests' processes before they can.
 */
export default async function setup() {
  // Vitest calls this once for each project. Folders inside each other would make paths too long for Chromium's sockets.
  if (process.env.SIGNED_IN_PHONES) return undefined
  const copies = mkdtempSync(join(tmpdir(), 'browser-tests-'))
  // `tmpdir` reads TMPDIR, and TEMP on Windows.
  process.env.TMPDIR = process.env.TEMP = copies
  await prepareMissingPhones()
  // Not `rmSync`: since Node 24 it leaves the rest without an error if an ending browser deletes files meanwhile.
  return () => rm(copies, { recursive: true, force: true, maxRetries: 10 })
}
