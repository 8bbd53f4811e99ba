import { randomInt } from 'node:crypto'
import { throwRefusal } from '../envelope'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { checkWithAttemptLimit } from './attempts'

/** A code that was sent by text message. It proves that the user who sets a new password owns this number. */
export interface PassCode {
  Mobile: string
  code: string
  end: number
}

export const passCodes = defineTable<PassCode>('passCode', 'Mobile', 'server')

const GOOD_FOR = 10 * 60_000

/** Creates a code and prints it on the console: the sample server can't send text messages. */
export function sendPassCode(store: Store, Mobile: string): void {
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  store.table(passCodes).put({ Mobile, code, end: Date.now() + GOOD_FOR })
  console.log(`短信 ${Mobile}：验证码 ${code}，10分钟内有效`)
}

/** Refuses a wrong or expired code. A right one can't be used again, unless the action is refused later. */
export function redeemPassCode(store: Store, Mobile: string, code: string): void {
  const passCode = store.table(passCodes).get(Mobile)
  const isRight = () => passCode !== undefined && passCode.code === code && passCode.end > Date.now()
  if (!checkWithAttemptLimit(store, `code ${Mobile}`, isRight)) throwRefusal('验证码错误或已过期')
  store.table(passCodes).remove(Mobile)
}
