/** Text with emphasis; "\n" breaks a line. It is never read as markup. */
export type RichText = string | (string | { strong: string })[]

/** What the pages of UILiber/ find among the extras of their web view. */
export type DialogExtras = { dialogTitle: RichText; dialogContent: RichText; dialogButtons: string[] }

export type ListExtras = { dialogContent: string[] }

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

export type WaitingExtras = { clickClose: boolean }

export type VideoExtras = { videoUrl: string; Hls: boolean }
