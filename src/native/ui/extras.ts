import type { EventName } from '@/app/events'

/** Text that may hold emphasised parts; "\n" breaks a line. HTML in it is shown, not interpreted. */
export type RichText = string | (string | { strong: string })[]

/** `tone` highlights the button: "loses" warns that work is deleted, "keeps" marks the safe choice. */
export type DialogButton = string | { text: string; tone: 'loses' | 'keeps' }

/** What the page UILiber/dialog.html reads from the extras of its web view. */
export type DialogExtras = { dialogTitle: RichText; dialogContent: RichText; dialogButtons: DialogButton[] }

/** `empty` is the text shown when there are no rows. */
export type ListExtras = { dialogContent: string[]; empty: string }

/** `start` is the text that the field holds at first. */
export type InputExtras = {
  inputTitle: string
  inputType: string
  tips: string
  max: number | null
  warnTip: string
  start: string
}

export type InputModalExtras = {
  inputTitle: string
  inputType: string
  tips: string
  contentList: string[]
  /** The message when the user picks nothing; empty where he needn't pick. */
  isMustSelectTip: string
  verificationCallKey: string
}

/**
 * `clickClose` lets the user close the layer: a tap or the back key shows the close button. With `backEvent`, the back
 * key raises this event in the page behind instead.
 */
export type WaitingExtras = { clickClose: boolean; backEvent: EventName | null }

export type VideoExtras = { videoUrl: string; Hls: boolean }
