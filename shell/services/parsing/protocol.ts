import type { LongAnswer, LongAnswerOptions } from '../../types'

/** It comes with a port of its own, through which the page then asks for the rows. */
export interface Order {
  content: Blob
  options: LongAnswerOptions
}

export type Place = Parameters<LongAnswer['rows']>

/** Null where the content is no JSON. */
export type Head = Omit<LongAnswer, 'rows'> | null
