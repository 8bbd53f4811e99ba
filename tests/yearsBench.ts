/*
 * Runs from top to bottom as a script: it starts a server with many records, fills a phone and
 * prints times to the console. Preparation runs at full speed, and the processor is slowed only
 * around the measured steps. The order matters, because each step relies on what the earlier ones
 * have stored on the phone. Most results come in pairs: how long something took, and the longest
 * time for which pages were blocked meanwhile.
 */
import { samplePassword, startServer } from '../server/start'
import type { DBUtils } from '../src/db'
import { hash } from '../src/utils/hash'
import { measureTimeToFirstRow, measureLongestBlocking, type PageOpening } from './support/opening'
import type { PhoneWindow } from './support/phoneWindow'
import { closePages } from './support/routes'
import { BUILT_SITE, TestPhone } from './support/site'

/** Measures how long users of a phone with the records of three years wait, with the processor slowed four times. */

type Page = Window & { DBUtils: typeof DBUtils }

const BUILDER = '13800000003'
/** Pause after a page's first rows, in ms: pages load much of their content later. */
const PAUSE = 3000
/** In ms. */
const MAX_SYNC_TIME = 900_000
/**
 * The first request that matches shows that the synchronisation has reached its pictures.
 */
const PICTURES = /\/photos\//

/**
 * The bill works only after `addLines` has stored its lines in the session.
 */
const openings: [name: string, opening: PageOpening][] = [
  ['daily inspection', { route: 'fieldInspection', action: 'CheckProblem/GetAppAuthPage' }],
  ['process acceptance', { route: 'acceptanceIndex', action: 'GetProcessAcceptancePageList' }],
  ['measuring', { route: 'measuredRealQuantityIndex', action: 'Measure/GetPageList' }],
  ['to-dos', { route: 'checkProblem' }],
  ['special inspections', { route: 'inspectionBatchList', selector: '.batch' }],
  ['places', { route: 'selectQuantityParts', selector: '.tiles button' }],
  [
    'bill of 300 lines',
    { route: 'completeItemList', query: { parent: 'index', call: 'bench' }, selector: '[role=group]' },
  ],
]

const report = (what: string, time: number) => console.log(`${what}: ${Math.round(time)} ms`)

/**
 * Port 0 lets the system choose a free port.
 */
const server = await startServer({
  port: 0,
  site: BUILT_SITE,
  test: true,
  many: ['openProblems', 'openAcceptances', 'yearsOfDesignInspections', 'inspectionBatches', 'zoneBuildings'],
})
const phone = await TestPhone.start(server.url)
const { page } = phone
const session = await phone.context.newCDPSession(page)
/**
 * A rate of 4 makes the processor four times slower, 1 restores its full speed.
 */
const slowDown = (rate: number) => session.send('Emulation.setCPUThrottlingRate', { rate })
/**
 * Looks the frame up each time, since every restart replaces it.
 */
const workbench = () => phone.view('#/index')

async function timed(act: () => Promise<unknown>): Promise<number> {
  const started = Date.now()
  await act()
  return Date.now() - started
}

/**
 * The time ends when the workbench appears. The pause after it isn't counted, but keeps late
 * loading out of the next measurement.
 */
async function restart(): Promise<number> {
  const time = await timed(async () => {
    await page.reload()
    await phone.comesInFront('console')
  })
  await phone.inFront('console')
  await page.waitForTimeout(PAUSE)
  return time
}

async function synchronise() {
  await phone.open('console/synchronization')
  // The page leaves by itself when it has finished. `null` fills the place of the function's
  // argument, since the options come third.
  await page.waitForFunction(
    () => !(window as PhoneWindow).phone.stack.front()!.address.includes('synchronization'),
    null,
    { timeout: MAX_SYNC_TIME },
  )
}

async function synchroniseUntilPictures() {
  // Listens before the page opens, so that an early request isn't missed. The synchronisation is
  // still running when this function returns.
  const picture = page.waitForRequest(PICTURES, { timeout: MAX_SYNC_TIME })
  await phone.open('console/synchronization')
  await picture
}

/**
 * The blocking is measured inside the timed function, so both numbers describe the same run.
 */
async function reportTasks(what: string, act: () => Promise<unknown>) {
  let heldUp = 0
  report(
    what,
    await timed(async () => {
      heldUp = await measureLongestBlocking(page, act)
    }),
  )
  report('  the longest that pages were held up', heldUp)
}

/** Marks all photos that records name as stored on the phone: downloading tens of thousands would take too long. */
async function keepPictures() {
  const home = await workbench()
  const addresses = await home.evaluate(async () => {
    const {
      DBUtils: { sql },
    } = window as unknown as Page
    const { rows: tables } = await sql.execute("SELECT name FROM sqlite_master WHERE type = 'table'")
    const found = new Set<string>()
    for (const { name } of tables) {
      // Searches the rows as JSON text, which finds addresses in any column and also inside nested
      // values. The set drops repeated ones.
      for (const [address] of JSON.stringify(await sql.select(String(name))).matchAll(/[^"]*photos\/[^"]+/g))
        found.add(address)
    }
    return [...found]
  })
  const path = '_doc/picture.jpg'
  // All addresses share one path. The ids are computed here, because code inside `evaluate` can't
  // reach the imported `hash`.
  const rows = addresses.map((address) => ({ id: hash(address), path, thumbnail: path, address }))
  await home.evaluate(async (pictures) => {
    const {
      DBUtils: { tableHandle },
    } = window as unknown as Page
    await tableHandle(pictures, 'T_IMAGE_MAP', 'id')
  }, rows)
}

/** Prepares a bill of 300 lines for its page, and adds 300 people to each project. */
const addLines = async () =>
  (await workbench()).evaluate(async () => {
    const {
      DBUtils: { sql, saveRecords },
      NativeUtil,
    } = window as unknown as Page
    const numbers = Array.from({ length: 300 }, (_, number) => String(number))
    const line = {
      UnitName: 'm',
      EntryNumber: '12',
      UnitPrice: '3.5',
      CombinedPrice: 42,
      ReceiptNumber: null,
      ReceiptContent: null,
    }
    NativeUtil.session('ItemList', [numbers.map((number) => ({ ...line, Content: `第${number}项` })), []])
    const people = await sql.select<{ ProID: string; ParticipantsName: string }>('t_participants')
    // Keeps one person per project as a template: later rows replace earlier ones with the same
    // `ProID`.
    for (const person of new Map(people.map((each) => [each.ProID, each])).values()) {
      await saveRecords(
        't_participants',
        'ParticipantsID',
        numbers.map((number) => {
          // Contains the project and the number, so that no two of the added people share an id.
          const id = `${person.ProID} ${number}`
          return { ...person, ParticipantsID: id, AccountID: id, ParticipantsName: person.ParticipantsName + number }
        }),
      )
    }
  })

async function open(name: string, opening: PageOpening) {
  let time = 0
  // The pause lies inside this measurement but outside `time`: content that loads late counts as
  // blocking, not towards the first row.
  const heldUp = await measureLongestBlocking(page, async () => {
    time = await measureTimeToFirstRow(page, opening)
    await page.waitForTimeout(PAUSE)
  })
  report(`${name}, first row`, time)
  report('  the longest that pages were held up', heldUp)
}

await phone.signIn(BUILDER, samplePassword)
await (await workbench()).getByText('数据同步', { exact: true }).waitFor({ timeout: MAX_SYNC_TIME })
// Names the connection: otherwise the page would first ask about mobile data.
await phone.context.addInitScript(() =>
  Object.defineProperty(navigator, 'connection', { value: Object.assign(new EventTarget(), { type: 'wifi' }) }),
)
// An init script only affects pages that load after it was added, so the connection has its name
// only from here on.
await restart()
await slowDown(4)
await reportTasks('first synchronisation, until its pictures come', synchroniseUntilPictures)
await slowDown(1)
// Cuts off the synchronisation that was left running at its pictures.
await restart()
// Must come before the full synchronisation, which would otherwise download all these photos.
await keepPictures()
await synchronise()

await slowDown(4)
report('start', await restart())
await reportTasks('daily synchronisation', synchronise)
// No synchronisation follows, so the added people don't affect its time.
await addLines()
for (const [name, opening] of openings) {
  await open(name, opening)
  // Closes each page and waits, so that its remaining work isn't charged to the next one.
  await closePages(page)
  await page.waitForTimeout(PAUSE)
}
// Stays open, because the search below is measured on this page.
await open('300 people', { route: 'peopleSelect', selector: '.choice-row' })
const search = (await phone.view('#/peopleSelect')).getByPlaceholder('搜索')
// With 400 ms between the keys, the work for one letter can end before the next arrives, as with a
// person who types.
report(
  '  the same while a name is typed',
  await measureLongestBlocking(page, () => search.pressSequentially('123', { delay: 400 })),
)

await phone.close()
await server.close()
