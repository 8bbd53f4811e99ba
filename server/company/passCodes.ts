import { randomInt } from 'node:crypto'
import { refuse } from '../envelope'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { attempt } from './attempts'

/** Proves that whoever sets a new password holds the phone with this number. */
export interface PassCode {
  Mobile: string
  code: string
  end: number
}

export const passCodes = defineTable<PassCode>('passCode', 'Mobile', 'server')

const GOOD_FOR = 10 * 60_000

/** No network carries the text message: whoever runs the server reads it there. */
export function sendPassCode(store: Store, Mobile: string): void {
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  store.table(passCodes).put({ Mobile, code, end: Date.now() + GOOD_FOR })
  console.log(`短信 ${Mobile}：验证码 ${code}，10分钟内有效`)
}

/** Good once. */
export function usePassCode(store: Store, Mobile: string, code: string): void {
  const sent = store.table(passCodes).get(Mobile)
  const isRight = () => sent !== undefined && sent.code === code && sent.end > Date.now()
  if (!attempt(store, `code ${Mobile}`, isRight)) refuse('验证码错误或已过期')
  store.table(passCodes).remove(Mobile)
}
