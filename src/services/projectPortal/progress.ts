import { serverAction } from '@/app/request/actions'
import {
  GetListProcessAcceptanceItem,
  leafProcessItems,
  type ProcessAcceptanceItem,
} from '@/services/processAcceptance'
import { sortedByObjIndex } from '@/utils'
import type { BuildingProgress } from './records'
import { GetPageListPrimaryContractRange, type ContractSection } from './sections'

/** A contract section with the progress of its buildings or units. */
export interface SectionWithProgress extends ContractSection {
  buildingArr: BuildingProgress[]
}

const progressBy = serverAction<
  { ContractRangeIDList: string[]; ProcessAcceptanceItemID: string },
  BuildingProgress[] | null
>('GetProgressListByItem')

export const mainProgressService = {
  /** Loads the process items that have no lower items. */
  GetListProcessAcceptanceItem: async (): Promise<ProcessAcceptanceItem[]> =>
    leafProcessItems(await GetListProcessAcceptanceItem({ OrderBy: 'CreateTime asc' })),
  GetPageListPrimaryContractRange,
  GetProgressListByItem: progressBy,
}

/** Loads the progress of a process item in all buildings of a project, grouped by contract section. */
export async function loadSectionsWithProgress(
  ProID: string,
  ProcessAcceptanceItemID: string,
): Promise<SectionWithProgress[]> {
  const sections = await mainProgressService.GetPageListPrimaryContractRange(ProID)
  const ContractRangeIDList = sections.map(({ PrimaryContractRangeID }) => PrimaryContractRangeID)
  const buildings =
    (await mainProgressService.GetProgressListByItem({ ContractRangeIDList, ProcessAcceptanceItemID })) ?? []
  return sections.map((section) => ({
    ...section,
    buildingArr: sortedByObjIndex(
      buildings.filter(({ ContractRangeID }) => ContractRangeID === section.PrimaryContractRangeID),
    ),
  }))
}
