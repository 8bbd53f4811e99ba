import type { EventName } from '@/app/events'

/** Text with emphasis; "\n" breaks a line. It is never read as markup. */
export type RichText = string | (string | { strong: string })[]

/** One that loses work, or the one that keeps it, looks like it. */
export type DialogButton = string | { text: string; tone: 'loses' | 'keeps' }

/** What the pages of UILiber/ find among the extras of their web view: this and the types below. */
export type DialogExtras = { dialogTitle: RichText; dialogContent: RichText; dialogButtons: DialogButton[] }

/** `empty` stands in place of rows where there are none. */
export type ListExtras = { dialogContent: string[]; empty: string }

export type InputExtras = { inputTitle: string; inputType: string; tips: string; max: number | null; warnTip: string }

export type InputModalExtras = {
  inputTitle: string
  inputType: string
  tips: string
  contentList: string[]
  /** Shown when nothing is picked; empty where picking is optional. */
  isMustSelectTip: string
  verificationCallKey: string
}

/** The back key raises the event in the page behind; without one it offers the button, then puts the layer away. */
export type WaitingExtras = { clickClose: boolean; backEvent: EventName | null }

export type VideoExtras = { videoUrl: string; Hls: boolean }
