import { listOf } from '@/app/request/actions'

export interface Region {
  /** Empty for all of them. */
  id: string
  name: string
}

export const getRegionList = listOf<void, Region>('GetAutoRegionOrgList')

const DISABLED = '禁用'

/** As a list offers them, with "all" before the others. */
export const regionsToChoose = async (): Promise<Region[]> => [
  { id: '', name: '全部' },
  ...(await getRegionList()).filter(({ name }) => !name.includes(DISABLED)),
]
