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
  /** Of the chosen buildings. */
  names: readonly string[]
}

/** What the server is asked for. */
export const houseProblemsWith = ({ ProID, Status, sheet, names }: HouseWishes): HouseFilter =>
  askedFields(sheet, { ProID, Status, ContractorsID: sheet.ContractorsID, BuildNameList: [...names] })
