import { RUNNING_TAB_LOCK } from '../services/database/protocol'
import { showNoticeUntilConfirmed, showNotice } from './notices'

const RELOAD = 600

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/**
 * Whether no other tab runs the application. Waits for a moment, as a page that is being reloaded still holds the lock.
 */
async function isFree(): Promise<boolean> {
  for (let waited = 0; waited <= RELOAD; waited += 100) {
    const { held = [] } = await navigator.locks.query()
    if (!held.some(({ name }) => name === RUNNING_TAB_LOCK)) return true
    await wait(100)
  }
  return false
}

/**
 * Runs the application in this tab alone, as only one tab can open the database. When another tab takes over, this one
 * closes everything and tells the user. `open` returns the function that closes what it has opened.
 */
export async function runInSingleTab(open: () => Promise<() => void>) {
  if (!(await isFree())) await showNoticeUntilConfirmed('应用已在另一个标签页中打开。', '在这里使用')
  let letGo: (() => void) | undefined
  await new Promise<void>((opened, failed) => {
    navigator.locks
      .request(RUNNING_TAB_LOCK, { steal: true }, async () => {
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
        // If the application is still opening, only a reload can close it. The reloaded page asks the user before it
        // takes the lock again.
        if (!letGo) return location.reload()
        letGo()
        stopHere()
      })
  })
}

function stopHere() {
  document.getElementById('phone')!.replaceChildren()
  showNotice({
    text: '应用已转到另一个标签页。',
    action: '回到这里使用',
    // Takes the lock first, as the reloaded page would ask once more while the other tab holds it.
    run: () => void navigator.locks.request(RUNNING_TAB_LOCK, { steal: true }, () => location.reload()),
  })
}
