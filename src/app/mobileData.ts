import { shell } from '@shell'
import { removeSession, session } from '@/native/stores'
import { NativeUI } from '@/native/ui'

const AGREED = 'MOBILE_DATA_AGREED'
/** A phone that doesn't name its connection may not tell either that it has left the Wi-Fi, in ms. */
const HOLDS = 30 * 60_000

type Agreements = Record<string, number>

/** Some browsers, all of those on iPhones among them, don't tell Wi-Fi from mobile data. */
export const isConnectionUnnamed = () => shell.network.type() === 'unknown'

export const hasAgreed = (question: string): boolean =>
  isConnectionUnnamed() && Date.now() - (session<Agreements>(AGREED)?.[question] ?? 0) < HOLDS

/**
 * Puts a question about the cost of mobile data. Whoever may well be on Wi-Fi isn't asked the same at every turn: on a
 * connection without a name a yes, the answer `yes`, holds for a while.
 */
export async function askAboutData(question: string, answers: string[], yes: number): Promise<number> {
  if (hasAgreed(question)) return yes
  const answer = await NativeUI.showDialog('提示', question, answers)
  if (answer === yes) session(AGREED, { ...session<Agreements>(AGREED), [question]: Date.now() })
  return answer
}

export const forgetAgreements = () => removeSession(AGREED)
shell.on('netchange', forgetAgreements)
