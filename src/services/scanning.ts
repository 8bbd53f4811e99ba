import { shell } from '@shell'
import { wholeAddress } from '@/utils/addresses'
import { inOneForm } from '@/utils/oneForm'
import { openBusinessPage, openWebPage, pageOfScan } from './businessPages'
import { openPictures } from './openFile'

/** What a code of the system names. */
interface BusinessCode {
  type: string
  content: string
  /** How many photos a photo task takes; 0 for any number. */
  maxLen?: number
}

const PICTURES = ['jpg', 'png']
const PHOTO_TASK = 'newPhotoTransmissionTask'

const moreOf = ({ type, maxLen }: BusinessCode) => (type === PHOTO_TASK ? { maxLength: maxLen ?? 0 } : {})

/** Where this application is opened. */
export const applicationAddress = () => new URL('/', location.href).href

function openAddress(address: string) {
  // Within itself the application would find no storage.
  if (new URL(address).href === applicationAddress()) shell.toast('您正在使用Lumeda')
  else openWebPage(address)
}

/**
 * The phone looks at a picture that it fetches before a page shows it. A drawing that stands in the code itself ("data:")
 * gets past that, and one of 3 kB can hold up all pages for good.
 */
const isFetched = (address: string) => /^https?:/.test(wholeAddress(address, location.href) ?? '')

function readCode(text: string): BusinessCode | null {
  try {
    const code = inOneForm(JSON.parse(text) as Partial<BusinessCode> | null)
    return code?.type && code.content && typeof code.content === 'string' ? (code as BusinessCode) : null
  } catch {
    return null
  }
}

/** Opens what a scanned text names; false when it names nothing that the application opens. */
export async function openScanned(text: string): Promise<boolean> {
  const address = text.trim()
  if (/^https?:\/\//i.test(address) && wholeAddress(address)) {
    openAddress(address)
    return true
  }
  const code = readCode(text)
  const page = code && (await pageOfScan(code.type, code.content))
  const isPicture = PICTURES.includes(code?.type ?? '')
  if (!page || (isPicture && !isFetched(code.content))) return false
  if (isPicture) openPictures([code.content])
  else await openBusinessPage({ ...page, query: { ...page.query, ...moreOf(code) } })
  return true
}
