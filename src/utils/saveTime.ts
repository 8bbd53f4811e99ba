import { hash } from '@/utils'

/** Creates the `saveLocalTime` by which the phone and the server recognise a record. Call it once for each record. */
export const newSaveLocalTime = () => hash(`${Date.now()} ${Math.random()}`)
