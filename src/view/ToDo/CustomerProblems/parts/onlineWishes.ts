import { toFilterRequest, type FilterSheetValues } from '@/components/filterSheet'
import type { HouseFilter } from '@/services/houseProblems'

export const houseProblemTabs: readonly { title: string; Status?: number }[] = [
  { title: '全部' },
  { title: '待整改', Status: 1 },
  { title: '待销项', Status: 2 },
  { title: '已销项', Status: 200 },
]

export const emptyHouseFilterSheet = {
  ContractorsName: '',
  ContractorsID: '',
  buildings: [] as string[],
  startTime: '',
  endTime: '',
}

export type HouseFilterSheetValues = typeof emptyHouseFilterSheet & FilterSheetValues

export interface OnlineHouseFilter {
  ProID: string
  Status?: number
  sheet: HouseFilterSheetValues
  /** Names of the chosen buildings. */
  names: readonly string[]
}

/** Converts the chosen filters to the content of the request. */
export const toHouseFilterRequest = ({ ProID, Status, sheet, names }: OnlineHouseFilter): HouseFilter =>
  toFilterRequest(sheet, { ProID, Status, ContractorsID: sheet.ContractorsID, BuildNameList: [...names] })
