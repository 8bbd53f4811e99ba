import { action } from '@/app/request/actions'
import type { PilingAcceptanceImg } from './records'

export * from './records'

const photosOf = action<{ PilingAcceptanceID: string }, PilingAcceptanceImg[] | null>('PilingAcceptanceImgList')

export const PilingAcceptanceImgList = async (PilingAcceptanceID: string) => await photosOf({ PilingAcceptanceID }) ?? []
