import { listAction } from '@/app/request/actions'
import { sumOfField } from './statistics'

/** Numbers of pits. `AllCCount`: normal. `AllBCount`: with a warning. `AllFCount`: with a warning in the past. */
export interface PitTotals {
  AllCCount: number
  AllBCount: number
  AllFCount: number
}

export interface RegionPits {
  ProjectRegionOrgID: string
  ProjectRegionOrgName: string
  CCount: number
  BCount: number
  FCount: number
}

const askRegions = listAction<void, RegionPits>('GetFoundationPitSchemeRegionList')

export async function getPitReportByRegion(): Promise<{ summary: PitTotals; rows: RegionPits[] }> {
  const rows = await askRegions()
  return {
    rows,
    summary: {
      AllCCount: sumOfField(rows, 'CCount'),
      AllBCount: sumOfField(rows, 'BCount'),
      AllFCount: sumOfField(rows, 'FCount'),
    },
  }
}

export interface MonitoredPit {
  FoundationPitSchemeID: string
  ProjectName: string
  /** 1: with a warning. 2: normal. */
  ObservationState: number
  IsHistoricalWarning: boolean
  MaxDepth: number | string | null
}

interface PitFilter {
  ProjectRegionOrgID: string | null
  OrderBy: string
  IsPerfect: 1
  IsDeleted: 0
  IsEnable: 1
}

const askPits = listAction<PitFilter, MonitoredPit>('FoundationPitSchemeGetList')

export const PIT_WARNING_STATE = 1
const NORMAL = 2

/** Counts the pits by state. A pit with a warning that also had one in the past is counted in both numbers. */
export function countPitsByState(rows: readonly MonitoredPit[]): PitTotals {
  const count = (state: number) => rows.filter(({ ObservationState }) => ObservationState === state).length
  return {
    AllCCount: count(NORMAL),
    AllBCount: count(PIT_WARNING_STATE),
    AllFCount: rows.filter(({ IsHistoricalWarning }) => IsHistoricalWarning).length,
  }
}

export async function getMonitoredPits(ProjectRegionOrgID: string | null) {
  const rows = await askPits({
    ProjectRegionOrgID,
    OrderBy: 'IsEnable DESC,CreateTime desc',
    IsPerfect: 1,
    IsDeleted: 0,
    IsEnable: 1,
  })
  return { rows, summary: countPitsByState(rows) }
}
