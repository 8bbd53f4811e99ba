import { execFileSync } from 'node:child_process'
import { type SampleServer, startServer } from '../server/start'
import type { WebView } from '../shell/types'
import { closePages, subpageRoutes } from './support/routes'
import { BUILT_SITE, startSite, TestPhone } from './support/site'

interface HostPage extends Window {
  heldUp: number[]
  phone: { stack: { front(): WebView & { frame: HTMLIFrameElement } } }
}

const server = await startSite()
const phone = await TestPhone.start(server.url)
const { page } = phone

const median = (times: number[]) => [...times].sort((a, b) => a - b)[times.length >> 1]!
const report = (what: string, figure: number, unit: string) => console.log(`${what}: ${Math.round(figure)} ${unit}`)

/**
 * Opens the route, or else the first record of the page in front. Returns the ms from the tap to the browser's first
 * contentful paint; null if no page opens, for example because it lacks its record and closes itself.
 */
function openPage(route: string | null): Promise<{ route: string; time: number } | null> {
  return page.evaluate(async (target) => {
    const { stack } = (window as unknown as HostPage).phone
    const from = stack.front()
    const row = from.frame.contentDocument!.querySelector<HTMLElement>('.row-button')
    if (!target && !row) return null
    const started = performance.now()
    const view = target ? from.frame.contentWindow!.NativeUtil.openPage(target) : null
    if (!target) row!.click()
    // A page that loads slowly first shows a notice. It has no title until it is ready.
    const hasCome = ({ title, body }: Document) => Boolean(title && body.querySelector('#app')?.textContent)
    let lastWithout = started
    while (stack.front() === from || !hasCome(stack.front().frame.contentDocument!)) {
      if (view?.closed || performance.now() - started > 1500) return null
      lastWithout = performance.now()
      await new Promise((resolve) => setTimeout(resolve, 5))
    }
    const { address, frame } = stack.front()
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    const nextFrame = performance.now()
    const clock = frame.contentWindow!.performance
    const noted = () => clock.getEntriesByName('first-contentful-paint')[0]
    while (!noted() && performance.now() - nextFrame < 1000) await new Promise(requestAnimationFrame)
    const picture = clock.timeOrigin - performance.timeOrigin + (noted()?.startTime ?? 0)
    // The first paint may have shown only a loading notice. The time of the next frame counts then.
    return { route: /#\/([^?]*)/.exec(address)![1]!, time: (picture > lastWithout ? picture : nextFrame) - started }
  }, route)
}

async function openPages(count: number, name: string) {
  const times: number[] = []
  for (let index = 0; index < count; index++) {
    times.push((await openPage(`aboutMe?${name}=${index}`))?.time ?? Infinity)
    await page.waitForTimeout(700)
  }
  return median(times)
}

/** Pause before the next tap, in ms. The phone prepares the next idle web view meanwhile, and lists load their rows. */
const PAUSE_ON_PAGE = 1000
/** Pause after closing pages, in ms. The workbench reloads its figures meanwhile. */
const PAUSE_AFTER_CLOSING = 300

/** Opens each page twice, and the first record of each list. Returns the times by route, in ms. */
async function everyPage() {
  const first = new Map<string, number>()
  const again = new Map<string, number>()
  for (const route of subpageRoutes) {
    const opened = await openPage(route)
    if (opened) {
      first.set(route, opened.time)
      await page.waitForTimeout(PAUSE_ON_PAGE)
      const record = await openPage(null)
      if (record && !first.has(record.route)) first.set(record.route, record.time)
      await page.waitForTimeout(PAUSE_ON_PAGE)
      await closePages(page)
      await page.waitForTimeout(PAUSE_AFTER_CLOSING)
      const later = await openPage(route)
      if (later) again.set(route, later.time)
    }
    // Also needed if the page has closed itself.
    await page.waitForTimeout(PAUSE_ON_PAGE)
    await closePages(page)
    await page.waitForTimeout(PAUSE_AFTER_CLOSING)
  }
  return { first, again }
}

/** Memory of the phone's largest renderer process, in MB, with its share of memory that several processes use. */
function memory(): number {
  const ids = execFileSync('pgrep', ['-f', `renderer.*${phone.folder}|${phone.folder}.*renderer`], { encoding: 'utf8' })
  const sizes = ids
    .trim()
    .split('\n')
    .map((id) => {
      const rollup = execFileSync('cat', [`/proc/${id}/smaps_rollup`], { encoding: 'utf8' })
      return Number(/^Pss:\s+(\d+)/m.exec(rollup)?.[1] ?? 0) / 1024
    })
  return Math.max(...sizes)
}

async function restart(): Promise<number> {
  const started = Date.now()
  await page.reload()
  await phone.comesInFront('console')
  return Date.now() - started
}

async function storeRows(count: number): Promise<number> {
  return (await phone.view('console')).evaluate(async (total) => {
    const { DBUtils } = window
    const row = (index: number) =>
      Object.fromEntries(
        Array.from({ length: 15 }, (_, column) => [`c${column}`, column ? `value ${index * column}` : `key-${index}`]),
      )
    const started = performance.now()
    await DBUtils.tableHandle(
      Array.from({ length: total }, (_, index) => row(index)),
      't_bench',
      'c0',
    )
    return performance.now() - started
  }, count)
}

/**
 * Runs a synchronisation. Returns the ms until it has ended, until its first photo loads (0 if none does), and the
 * longest time for which it blocked the pages.
 */
async function synchronise(phone: TestPhone) {
  await phone.page.evaluate(() => {
    const times: number[] = Object.assign(window, { heldUp: [0] }).heldUp
    new PerformanceObserver((list) => times.push(...list.getEntries().map(({ duration }) => duration))).observe({
      type: 'longtask',
    })
  })
  const started = Date.now()
  const records = phone.page.waitForRequest(/\/photos\//, { timeout: 0 }).then(
    () => Date.now() - started,
    () => 0,
  )
  await phone.open('console/synchronization')
  await phone.page.waitForFunction(
    () => !(window as unknown as HostPage).phone.stack.front().address.includes('synchronization'),
    null,
    { timeout: 120_000 },
  )
  const time = Date.now() - started
  return { time, records, heldUp: await phone.page.evaluate(() => Math.max(...(window as unknown as HostPage).heldUp)) }
}

async function synchroniseNewPhone(site: SampleServer) {
  const synced = await TestPhone.start(site.url)
  // Names the connection: otherwise the page would first ask about mobile data.
  await synced.context.addInitScript(() =>
    Object.defineProperty(navigator, 'connection', { value: Object.assign(new EventTarget(), { type: 'wifi' }) }),
  )
  await synced.page.reload()
  // This user sees all projects of the group, so that the phone downloads every one of them.
  await synced.signIn('13800000006', 'site2026')
  const workbench = await synced.view('#/index')
  await workbench.getByText('数据同步', { exact: true }).waitFor({ timeout: 120_000 })
  await workbench.evaluate(() => window.NativeUtil.removeStorage('_last_get_time'))
  const first = await synchronise(synced)
  const again = await synchronise(synced)
  await synced.close()
  return { first, again }
}

async function benchSynchronisation(kind: string, site: SampleServer) {
  // The first phone isn't measured: the sample server draws its photos meanwhile.
  await synchroniseNewPhone(site)
  const { first, again } = await synchroniseNewPhone(site)
  report(`full synchronisation${kind}`, first.time, 'ms')
  report('  of which the records', await first.records, 'ms')
  report('  the longest that pages were held up', first.heldUp, 'ms')
  report('  once more, with nothing new', again.time, 'ms')
  await site.close()
}

await phone.signIn('13800000001', 'site2026')
await phone.inFront('console')
report('start, signed in', await restart(), 'ms')
await page.waitForTimeout(1500)

report('storing 100,000 rows', await storeRows(100_000), 'ms')
report('replacing 999 of them', await storeRows(999), 'ms')
await (await phone.view('console')).evaluate(() => window.DBUtils.sql.remove('t_bench'))

// Starts anew to free the memory that the database took for so many rows.
await restart()
report('opening a page (median of 10)', await openPages(10, 'fast'), 'ms')
const session = await phone.context.newCDPSession(page)
await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
report('opening a page, processor slowed four times', await openPages(10, 'slow'), 'ms')
await session.send('Emulation.setCPUThrottlingRate', { rate: 1 })
await session.send('HeapProfiler.collectGarbage')
report('memory with twenty pages open beside the tabs', memory(), 'MB')

await closePages(page)
await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
const { first, again } = await everyPage()
for (const [how, times] of [
  ['for the first time', first],
  ['once more', again],
] as const) {
  const slowestFirst = [...times].sort(([, one], [, other]) => other - one)
  report(
    `opening each of ${times.size} pages ${how}, processor slowed four times (median)`,
    median([...times.values()]),
    'ms',
  )
  report(
    '  share of them within 100 ms',
    (100 * slowestFirst.filter(([, time]) => time <= 100).length) / times.size,
    '%',
  )
  for (const [route, time] of slowestFirst.slice(0, 3)) report(`  among the slowest: ${route}`, time, 'ms')
}

await phone.close()
await server.close()

await benchSynchronisation('', await startSite())
await benchSynchronisation(
  ', with a project of 100,000 rooms',
  await startServer({
    port: 0,
    site: BUILT_SITE,
    test: true,
    largeProject: true,
  }),
)
