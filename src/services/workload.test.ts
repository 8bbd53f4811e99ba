import { expect, test } from 'vitest'
import { rankByWorkload, type StaffWork } from './workload'

const nothing = {
  CompanyName: '',
  CheckProblemNum: 0,
  ActualRectificationNum: 0,
  ProcessCreateNum: 0,
  ProcessAcceptanceNum: 0,
  MeasureRecordNum: 0,
  MaterialAcceptanceCount: 0,
}
const person = (UserName: string, work: Partial<StaffWork>): StaffWork => ({ ...nothing, UserName, ...work })

test('ranks people by the number of their records, without material acceptances', () => {
  const rows = rankByWorkload([
    person('materials', { MaterialAcceptanceCount: 40 }),
    person('14 problems', { CheckProblemNum: 14 }),
    person('of all', {
      CheckProblemNum: 3,
      ActualRectificationNum: 4,
      ProcessCreateNum: 2,
      ProcessAcceptanceNum: 1,
      MeasureRecordNum: 5,
      MaterialAcceptanceCount: 7,
    }),
    person('16 problems', { CheckProblemNum: 16, ActualRectificationNum: undefined }),
  ])
  expect(rows.map(({ UserName }) => UserName)).toEqual(['16 problems', 'of all', '14 problems', 'materials'])
  expect(rows[1]).toMatchObject({ problem: 7, procedure: 3, MeasureRecordNum: 5, MaterialAcceptanceCount: 7 })
})
