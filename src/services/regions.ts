import { listAction } from '@/app/request/actions'

export interface Region {
  /** Empty for the choice "all regions". */
  id: string
  name: string
}

export const getRegionList = listAction<void, Region>('GetAutoRegionOrgList')

const DISABLED = '禁用'

/** Loads the regions that a filter offers: "all" first, and none that is disabled. */
export const loadRegionFilterOptions = async (): Promise<Region[]> => [
  { id: '', name: '全部' },
  ...(await getRegionList()).filter(({ name }) => !name.includes(DISABLED)),
]
