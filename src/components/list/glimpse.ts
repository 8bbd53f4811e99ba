import { NativeUtil } from '@/native'

/** What a row shows of its record: the page that the tap opens has it in sight at once. */
export interface Glimpse {
  picture: string
  lines: string[]
}

const KEY = 'tappedRowGlimpse'
/** In ms: a page that comes later wasn't opened by the tap. */
const LATEST = 2000
const MOST_LINES = 5

export const leaveGlimpse = (glimpse: Glimpse) => NativeUtil.session(KEY, { ...glimpse, time: Date.now() })

export function noteGlimpse(row: HTMLElement) {
  const image = row.querySelector('img')
  leaveGlimpse({
    picture: image?.naturalWidth ? image.currentSrc : '',
    lines: row.innerText.split('\n').map((line) => line.trim()).filter(Boolean).slice(0, MOST_LINES),
  })
}

/** Only the first page that asks gets it. */
export function takeGlimpse(): Glimpse | null {
  const noted = NativeUtil.session<Glimpse & { time: number }>(KEY)
  NativeUtil.removeSession(KEY)
  return noted && Date.now() - noted.time < LATEST ? noted : null
}
