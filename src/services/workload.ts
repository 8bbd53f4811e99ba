import { listAction } from '@/app/request/actions'
import { sumCounts } from '@/utils/numbers'

/** How many records a person has made on a project in a period. */
export interface StaffWork {
  UserName: string
  CompanyName: string
  /** Problems that the person has registered. */
  CheckProblemNum: number
  /** Problems that the person has rectified. */
  ActualRectificationNum: number
  /** Acceptances for which the person has applied. */
  ProcessCreateNum: number
  /** Acceptances that the person has decided. */
  ProcessAcceptanceNum: number
  /** Floors that the person has measured. */
  MeasureRecordNum: number
  MaterialAcceptanceCount: number
}

export interface Workload extends StaffWork {
  problem: number
  procedure: number
  /** The sum of problems, acceptances and measured floors, without materials. */
  total: number
}

interface WorkloadWish {
  StartTime: string | null
  EndTime: string | null
  ProID: string
  OrgType: readonly number[]
}

const ask = listAction<WorkloadWish, StaffWork>('GetStaffWorkloadCount')

/** Adds up the work of each person, and sorts the people by `total`, largest first. */
export const rankByWorkload = (rows: readonly StaffWork[]): Workload[] =>
  rows
    .map((row) => {
      const problem = sumCounts(row.CheckProblemNum, row.ActualRectificationNum)
      const procedure = sumCounts(row.ProcessCreateNum, row.ProcessAcceptanceNum)
      return { ...row, problem, procedure, total: sumCounts(problem, procedure, row.MeasureRecordNum) }
    })
    .sort((one, other) => other.total - one.total)

export async function GetStaffWorkloadCount(
  ProID: string,
  OrgType: readonly number[],
  { StartTime, EndTime }: Pick<WorkloadWish, 'StartTime' | 'EndTime'>,
): Promise<Workload[]> {
  const time = (day: string | null, clock: string) => (StartTime && day ? `${day.replaceAll('-', '/')} ${clock}` : null)
  return rankByWorkload(
    await ask({ StartTime: time(StartTime, '00:00:00'), EndTime: time(EndTime, '23:59:59'), ProID, OrgType }),
  )
}
