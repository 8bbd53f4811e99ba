import { shell } from '@shell'
import { pause } from '@/utils/pause'
import { storage } from './stores'

const SECOND = 1000
const PATIENCE = 12

/** The push client id of this installation. If the phone names none within 12 s: the id of an earlier run, or null. */
export async function getClientInfoFun(): Promise<string | null> {
  for (let second = 0; second < PATIENCE; second++) {
    const id = shell.push.clientId()
    if (id && id !== 'null') {
      storage('CLIENTID', id)
      return id
    }
    await pause(SECOND)
  }
  return storage<string>('CLIENTID')
}

/** Asks the browser to bring the application to the front, and waits a second. */
export async function setTopAppHandle() {
  if (!document.hasFocus()) window.focus()
  await pause(SECOND)
}
