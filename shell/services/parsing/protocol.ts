import type { LongAnswer, LongAnswerOptions } from '../../types'

/** Asks the worker to parse a response. The message brings a port, through which the page then asks for the rows. */
export interface Order {
  content: Blob
  options: LongAnswerOptions
}

export type Place = Parameters<LongAnswer['rows']>

/** Null when the content isn't JSON. */
export type Head = Omit<LongAnswer, 'rows'> | null
