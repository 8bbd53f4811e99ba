import { listOf } from '@/app/request/actions'
import { total } from '@/utils/numbers'

/** What somebody has done on a project in a period. */
export interface StaffWork {
  UserName: string
  CompanyName: string
  /** Problems registered, and rectifications. */
  CheckProblemNum: number
  ActualRectificationNum: number
  /** Acceptances applied for, and decided. */
  ProcessCreateNum: number
  ProcessAcceptanceNum: number
  /** Floors. */
  MeasureRecordNum: number
  MaterialAcceptanceCount: number
}

export interface Workload extends StaffWork {
  problem: number
  procedure: number
  /** Without the materials. */
  total: number
}

interface WorkloadWish {
  StartTime: string | null
  EndTime: string | null
  ProID: string
  OrgType: readonly number[]
}

const ask = listOf<WorkloadWish, StaffWork>('GetStaffWorkloadCount')

/** Whoever has done most comes first. */
export const ranked = (rows: readonly StaffWork[]): Workload[] =>
  rows
    .map((row) => {
      const problem = total(row.CheckProblemNum, row.ActualRectificationNum)
      const procedure = total(row.ProcessCreateNum, row.ProcessAcceptanceNum)
      return { ...row, problem, procedure, total: total(problem, procedure, row.MeasureRecordNum) }
    })
    .sort((one, other) => other.total - one.total)

export async function GetStaffWorkloadCount(
  ProID: string,
  OrgType: readonly number[],
  { StartTime, EndTime }: Pick<WorkloadWish, 'StartTime' | 'EndTime'>,
): Promise<Workload[]> {
  const time = (day: string | null, clock: string) => (StartTime && day ? `${day.replaceAll('-', '/')} ${clock}` : null)
  return ranked(
    await ask({ StartTime: time(StartTime, '00:00:00'), EndTime: time(EndTime, '23:59:59'), ProID, OrgType }),
  )
}
