import { leaveForTap, takeFromTap } from '../handOver'

/** What a row shows of its record: the page that the tap opens has it in sight at once. */
export interface Glimpse {
  picture: string
  lines: string[]
}

const KEY = 'tappedRowGlimpse'
const MOST_LINES = 5

export const leaveGlimpse = (glimpse: Glimpse) => leaveForTap(KEY, glimpse)

export function noteGlimpse(row: HTMLElement) {
  const image = row.querySelector('img')
  leaveGlimpse({
    picture: image?.naturalWidth ? image.currentSrc : '',
    lines: row.innerText
      .split('\n')
      .map((line) => line.trim())
      .filter(Boolean)
      .slice(0, MOST_LINES),
  })
}

export const takeGlimpse = () => takeFromTap<Glimpse>(KEY)
