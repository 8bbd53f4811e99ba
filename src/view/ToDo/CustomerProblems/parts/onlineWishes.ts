import { askedFields, type SheetTimes } from '@/components/filterSheet'
import type { HouseFilter } from '@/services/houseProblems'

export const tabs: readonly { title: string; Status?: number }[] = [
  { title: '全部' },
  { title: '待整改', Status: 1 },
  { title: '待销项', Status: 2 },
  { title: '已销项', Status: 200 },
]

export const emptySheet = {
  ContractorsName: '',
  ContractorsID: '',
  buildings: [] as string[],
  startTime: '',
  endTime: '',
}

export type HouseSheet = typeof emptySheet & SheetTimes

export interface HouseWishes {
  ProID: string
  Status?: number
  sheet: HouseSheet
  /** Names of the chosen buildings. */
  names: readonly string[]
}

/** Converts the chosen filters to the content of the request. */
export const houseProblemsWith = ({ ProID, Status, sheet, names }: HouseWishes): HouseFilter =>
  askedFields(sheet, { ProID, Status, ContractorsID: sheet.ContractorsID, BuildNameList: [...names] })
