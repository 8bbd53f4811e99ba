import { shell } from '@shell'
import { isConfirmed } from '@/native/confirming'

/** What follows the number itself, as "转801", is for the person who calls. */
const NUMBER = /^[+\d\s()\-–—]*/

/** Calls the number; Android dials without asking, so the user is asked here. */
export async function dial(given: string | number | null | undefined) {
  const text = String(given ?? '').trim()
  // Chinese keyboards write wide signs: "（0571）8888－6666".
  const number = NUMBER.exec(text.normalize('NFKC'))![0].replace(/[^+\d]/g, '')
  if (!number) return shell.toast('查不到手机号码')
  const isAndroid = shell.device.os.name === 'Android'
  if (isAndroid && !(await isConfirmed('拨打电话', text))) return
  shell.openOutside(`tel:${number}`)
}
