import type { LargeResponse, LargeResponseOptions } from '../../types'

/** Asks the worker to parse a response. The message brings a port, through which the page then asks for the rows. */
export interface ParsingOrder {
  content: Blob
  options: LargeResponseOptions
}

export type SlicePosition = Parameters<LargeResponse['readSlice']>

/** Null when the content isn't JSON. */
export type ParsedResponseHead = Omit<LargeResponse, 'readSlice'> | null
