import type { StatusTable } from '@/config/enums'
import { AMBER, BLACK, GREEN, GREY, TEXT_COLOR, ORANGE, TEAL, VERMILION, WHITE } from '@/style/colors'

/** Texts and colours of the states in the grid of floors and rooms. */
export const acceptanceCellStates = {
  1: { text: '待验收', color: AMBER, textColor: WHITE },
  2: { text: '验收通过', color: GREEN, textColor: WHITE },
  200: { text: '验收不通过', color: VERMILION, textColor: WHITE },
  255: { text: '作废', color: WHITE, textColor: BLACK },
  300: { text: '未知', color: WHITE, textColor: BLACK },
}

const ended = {
  2: { text: '验收通过', color: TEAL },
  200: { text: '验收不通过', color: VERMILION },
  255: { text: '已作废', color: GREY },
}

const listStates: StatusTable = { 1: { text: '待验收', color: ORANGE }, ...ended }

/** Text and colour of a state in lists. `voidText` replaces the text for a void acceptance. */
export function acceptanceStatusLabel(status: number, voidText?: string): { text: string; color?: string } {
  const known = listStates[status] ?? { text: '未知' }
  return Number(status) === 255 && voidText ? { ...known, text: voidText } : known
}

export const acceptanceStatusOptions = Object.entries(listStates).map(([Status, state]) => ({
  Status,
  text: state!.text,
}))

/** Texts and colours for the entries in the log of an acceptance, by `LogType`. */
export const acceptanceLogTypeLabels: StatusTable = {
  0: { text: '未知', color: GREY },
  1: { text: '申请验收', color: TEXT_COLOR },
  3: { text: '更换验收人', color: AMBER },
  ...ended,
}
