import { shell } from '@shell'
import { askToConfirm } from '@/native/confirming'

/** Matches a number up to its extension, such as "转801", which the caller dials himself. */
const NUMBER = /^[+\d\s()\-–—]*/

/** Calls a number. On Android the user confirms first, since the phone would dial without asking. */
export async function callPhoneNumber(given: string | number | null | undefined) {
  const text = String(given ?? '').trim()
  // Chinese keyboards may write full-width characters, as in "（0571）8888－6666": `normalize` makes them plain ones.
  const number = NUMBER.exec(text.normalize('NFKC'))![0].replace(/[^+\d]/g, '')
  if (!number) return shell.toast('查不到手机号码')
  const isAndroid = shell.device.os.name === 'Android'
  if (isAndroid && !(await askToConfirm('拨打电话', text))) return
  shell.openOutside(`tel:${number}`)
}
