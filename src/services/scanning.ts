import { shell } from '@shell'
import { toFullWebAddress } from '@/utils/addresses'
import { normalizeServerValues } from '@/utils/oneForm'
import { openBusinessPage, openWebPage, findPageOfQrCode } from './businessPages'
import { openPictures } from './openFile'

/** The content of a QR code that the system has created. */
interface BusinessCode {
  type: string
  content: string
  /** For a photo task: how many photos it accepts; 0 for any number. */
  maxLen?: number
}

const PICTURES = ['jpg', 'png']
const PHOTO_TASK = 'newPhotoTransmissionTask'

const moreOf = ({ type, maxLen }: BusinessCode) => (type === PHOTO_TASK ? { maxLength: maxLen ?? 0 } : {})

/** The address at which this application opens. */
export const applicationAddress = () => new URL('/', location.href).href

function openAddress(address: string) {
  // Doesn't open the application inside itself: it would have no storage there.
  if (new URL(address).href === applicationAddress()) shell.toast('您正在使用Lumeda')
  else openWebPage(address)
}

/**
 * Accepts only pictures at web addresses, whose size is checked first. A picture inside the QR code ("data:") can block
 * all pages for good.
 */
const isFetched = (address: string) => /^https?:/.test(toFullWebAddress(address, location.href) ?? '')

function readCode(text: string): BusinessCode | null {
  try {
    const code = normalizeServerValues(JSON.parse(text) as Partial<BusinessCode> | null)
    return code?.type && code.content && typeof code.content === 'string' ? (code as BusinessCode) : null
  } catch {
    return null
  }
}

/** Opens the page, picture or web address that a scanned text names. Returns false if the application can't open it. */
export async function openScannedText(text: string): Promise<boolean> {
  const address = text.trim()
  if (/^https?:\/\//i.test(address) && toFullWebAddress(address)) {
    openAddress(address)
    return true
  }
  const code = readCode(text)
  const page = code && (await findPageOfQrCode(code.type, code.content))
  const isPicture = PICTURES.includes(code?.type ?? '')
  if (!page || (isPicture && !isFetched(code.content))) return false
  if (isPicture) openPictures([code.content])
  else await openBusinessPage({ ...page, query: { ...page.query, ...moreOf(code) } })
  return true
}
