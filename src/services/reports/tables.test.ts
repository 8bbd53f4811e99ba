import { expect, it } from 'vitest'
import { createEquipmentReport } from './equipment'
import { countPitsByState } from './foundationPits'
import { rowWithMaterialRates } from './materials'
import { rowWithMeasureRates } from './measurements'
import { createPileReport } from './piles'
import { createScheduleReport } from './schedules'

const none = (...fields: string[]) => Object.fromEntries(fields.map((field) => [field, 0])) as never

it('schedules: the total rate comes from the sums of the rows, and halves are rounded up', () => {
  const { rows, summary } = createScheduleReport([
    { ACount: 200, BCount: 113, CCount: 2 },
    { ACount: 0, BCount: 0, CCount: 1 },
  ])
  expect(rows.map(({ Percentage1 }) => Percentage1)).toEqual([57, 0])
  expect(summary).toEqual({ AllACount: 200, AllBCount: 113, AllCCount: 3, AllPercentage: 57 })
  const partly = createScheduleReport([{ ACount: 20, BCount: 10 }, { CCount: 1 }] as never)
  expect([partly.summary, partly.rows[1]!.Percentage1]).toEqual([
    { AllACount: 20, AllBCount: 10, AllCCount: 1, AllPercentage: 50 },
    0,
  ])
})

it('piles: the total rate comes from the sums of declarations, not from the rates of the rows', () => {
  const row = { Bcount: 0, ImgSum: 0, SumCountAll: 0, AllPercent: 79.4, AcountPercent: 79.5 }
  const { rows, summary } = createPileReport([
    { ...row, Sum: 10, Acount: 7 },
    { ...row, Sum: 5, Acount: 5 },
  ])
  expect(summary.AllPercent).toBe(80)
  expect(rows[0]).toMatchObject({ AcountPercent: 80, AllPercent: 79 })
  const [nothing] = createPileReport([
    { ...row, Sum: 0, Acount: 0, AcountPercent: undefined, AllPercent: undefined } as never,
  ]).rows
  expect(nothing).toMatchObject({ AcountPercent: 0, AllPercent: 0 })
})

it.each([
  [0, 0, 0],
  [200, 30, 85],
  [200, 41, 80],
  [200, 42, 79],
  [4321, 57, 99],
])('measurements: of %d points %d are out of tolerance, which gives a rate of %d%%', (points, burst, rate) => {
  const rest = none('PartyAActualSpotCount', 'PartyABurstCount') as object
  expect(rowWithMeasureRates({ ...rest, ActualSpotCount: points, BurstCount: burst } as never)).toMatchObject({
    Percentage1: rate,
    Percentage4: 0,
  })
})

it('deliveries: 113 of 200 in time are shown as 56%', () => {
  const counts = { TotalCount: 200, NotOverdueCount: 113, AcceptancePassCount: 175 }
  expect(rowWithMaterialRates(counts as never)).toMatchObject({ Percentage1: 56, Percentage2: 88 })
})

it('pits: one with a warning now and before is counted twice, one without a state not at all', () => {
  const pit = (ObservationState: number, IsHistoricalWarning: boolean) => ({
    ObservationState,
    IsHistoricalWarning,
    FoundationPitSchemeID: '',
    ProjectName: '',
    MaxDepth: null,
  })
  expect(countPitsByState([pit(1, true), pit(2, false), pit(0, false)])).toEqual({
    AllCCount: 1,
    AllBCount: 1,
    AllFCount: 1,
  })
})

it('machines: each kind of warning has a column with its own count', () => {
  const row = { EMCount: 2, ERCount: 1, ExpectCount: 0 }
  const { kinds, rows, summary } = createEquipmentReport(
    [
      { ...row, OnTimeCount: 1, ProblemCount: 2 },
      { ...row, OnTimeCount: 2, ProblemCount: 2 },
      { ...row, OnTimeCount: 0, ProblemCount: 0, A_B_C: 1 },
    ],
    [{ ParameterExtName: '塔式起重机', ParameterExtID: 'a-b-c' }],
  )
  expect(kinds).toEqual([{ title: '塔式起重机预警数', key: 'a_b_c' }])
  expect(rows.map(({ onTimeRate }) => onTimeRate)).toEqual(['50%', '100%', '0%'])
  expect(rows[0], 'a warning that no machine has').toHaveProperty('a_b_c', 0)
  expect(rows[2], 'a server that writes ids in capitals').toHaveProperty('a_b_c', 1)
  expect(summary).toEqual({ deviceCount: 6, deviceWarningCount: 3, OnTimeRate: 75 })
})
