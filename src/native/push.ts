import { shell } from '@shell'
import { pause } from '@/utils/pause'
import { storage } from './stores'

const SECOND = 1000
const PATIENCE = 12

/** The push client id of this installation; one of an earlier run when the phone names none in time. */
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

/** Settles once the application stands in front. */
export async function setTopAppHandle() {
  if (!document.hasFocus()) window.focus()
  await pause(SECOND)
}
