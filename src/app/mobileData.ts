import { shell } from '@shell'
import { removeSession, session } from '@/native/stores'
import { NativeUI } from '@/native/ui'

const AGREED = 'MOBILE_DATA_AGREED'
/**
 * In ms. An agreement ends after this time: a phone with an unknown connection type may not report that it left Wi-Fi.
 */
const HOLDS = 30 * 60_000

type Agreements = Record<string, number>

/** True on a phone with a network whose browser doesn't tell Wi-Fi from mobile data, as on iPhones. */
export const isConnectionTypeUnknown = () => shell.network.type() === 'unknown'

export const hasAgreedToMobileData = (question: string): boolean =>
  isConnectionTypeUnknown() && Date.now() - (session<Agreements>(AGREED)?.[question] ?? 0) < HOLDS

/**
 * Asks a question about the use of mobile data and returns the index of the chosen answer. If the connection type is
 * unknown, a user who has chosen the answer `yes` isn't asked the same question again for half an hour, unless the
 * connection changes or a form can't be sent meanwhile.
 */
export async function askAboutMobileData(question: string, answers: string[], yes: number): Promise<number> {
  if (hasAgreedToMobileData(question)) return yes
  const answer = await NativeUI.showDialog('提示', question, answers)
  if (answer === yes) session(AGREED, { ...session<Agreements>(AGREED), [question]: Date.now() })
  return answer
}

export const forgetMobileDataAgreements = () => removeSession(AGREED)
shell.on('netchange', forgetMobileDataAgreements)
