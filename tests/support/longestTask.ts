import type { Page } from 'playwright-core'

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** Processor time, in µs. */
  tdur?: number
  args: { name?: string }
}

/**
 * Runs `work` and returns the longest task of the page's thread meanwhile. Measured in ms of processor time, which
 * doesn't grow on a busy machine.
 */
export async function measureLongestTask(page: Page, work: () => Promise<unknown>): Promise<number> {
  const session = await page.context().newCDPSession(page)
  const events: TraceEvent[] = []
  session.on('Tracing.dataCollected', ({ value }) => void events.push(...(value as unknown as TraceEvent[])))
  await session.send('Tracing.start', { categories: 'toplevel', transferMode: 'ReportEvents' } as never)
  await work()
  const complete = new Promise((resolve) => {
    session.once('Tracing.tracingComplete', resolve)
  })
  await session.send('Tracing.end')
  await complete
  await session.detach()
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const threads = new Set(
    events.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain').map(threadOf),
  )
  return Math.max(
    ...events.filter((event) => event.tdur && threads.has(threadOf(event))).map(({ tdur }) => tdur! / 1000),
  )
}
