import { askWith, showNotice } from './notices'

const LOCK = 'phone'
const RELOAD = 600

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** The lock is free at once, or as soon as the page that this one replaces has gone. */
async function isFree(): Promise<boolean> {
  for (let waited = 0; waited <= RELOAD; waited += 100) {
    const { held = [] } = await navigator.locks.query()
    if (!held.some(({ name }) => name === LOCK)) return true
    await wait(100)
  }
  return false
}

/**
 * Only one tab can open the database. A second one may take over: the first then stops and says so.
 * `open` answers how to let go of what it has opened.
 */
export async function holdPhone(open: () => Promise<() => void>) {
  if (!(await isFree())) await askWith('应用已在另一个标签页中打开。', '在这里使用')
  let letGo: (() => void) | undefined
  await new Promise<void>((opened, failed) => {
    navigator.locks
      .request(LOCK, { steal: true }, async () => {
        try {
          letGo = await open()
        } catch (error) {
          return failed(error instanceof Error ? error : new Error(String(error)))
        }
        opened()
        await new Promise(() => undefined)
      })
      // Another tab has taken the lock.
      .catch(() => {
        // Only a new start lets go of what is half open; it then asks before it takes the lock back.
        if (!letGo) return location.reload()
        letGo()
        stopHere()
      })
  })
}

function stopHere() {
  document.getElementById('phone')!.replaceChildren()
  showNotice({ text: '应用已转到另一个标签页。', action: '回到这里使用', run: () => location.reload() })
}
