import type { SheetTimes } from '@/components/filterSheet'
import type { HouseFilter } from '@/services/houseProblems'

export const tabs: readonly { title: string; Status?: number }[] =
  [{ title: '全部' }, { title: '待整改', Status: 1 }, { title: '待销项', Status: 2 }, { title: '已销项', Status: 200 }]

export const emptySheet = { ContractorsName: '', ContractorsID: '', buildings: [] as string[], startTime: '', endTime: '' }

export type HouseSheet = typeof emptySheet & SheetTimes

export interface HouseWishes {
  ProID: string
  Status?: number
  sheet: HouseSheet
  /** Of the chosen buildings. */
  names: readonly string[]
}

const isGiven = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value))

/** What the server is asked for. */
export function houseProblemsWith({ ProID, Status, sheet, names }: HouseWishes): HouseFilter {
  const { ContractorsID, buildings, startTime, endTime } = sheet
  const fields: HouseFilter = {
    Status, ContractorsID, BuildIDList: buildings, BuildNameList: [...names], CreateStartTime: startTime && `${startTime} 00:00:00`,
    CreateEndTime: endTime && `${endTime} 23:59:59`, OrderBy: 'CreateTime desc', ProID,
  }
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => isGiven(value)))
}
