/*
 * Checks the figures on design inspections by sending requests to a sample company, and compares
 * them with known numbers or with one another. One company is created up front and shared by the
 * tests, so they read the same store. The test on days and void problems changes a stored problem
 * and puts it back step by step. The last test needs no company: it feeds hand-made rows to the
 * client function that sorts regions.
 */
import { expect, it } from 'vitest'
import type {
  DesignCategoryShare,
  CheckTypeNumber,
  ParentProjectFields,
  RegionFields,
  OnTimeRateFields,
  DesignOverview,
  DesignProblemNumbers,
  ProjectProblems,
} from '../../src/services/designFigures'
import { designProblemNumbersByRegion } from '../../src/services/designFigures'
import { DESIGN_PROBLEM_STATUS } from '../../src/services/designInspection/actions'
import type { DesignCheckItemCount, DesignStatusCount } from '../../src/services/designInspection/lists'
import { CONTRACTOR, OWNER, SampleCompany } from '../../tests/support/sampleCompany'
import { sampleId } from '../company/records'
import { timeWithSlashes } from '../times'
import { designBatches, designProblems } from '../work/designInspections'

const [REGION, GROUP] = ['13800000005', '13800000006']
const company = await SampleCompany.create()
const { store } = company
/**
 * `map` gives an array rather than a tuple, so a strict type check treats each sender as possibly
 * undefined; hence the `!` at the calls.
 */
const [problemsOf, regions, projects] = [
  'DesignInspectionCheckProblem',
  'DesignInspectionRegionDataView',
  'DesignInspectionProjectDataView',
].map(company.sender)
/**
 * With both limits null, `isInPeriod` on the server falls back to -Infinity and Infinity, so
 * records with any readable date count.
 */
const always = { StartTime: null, EndTime: null }
const batch = store.table(designBatches).get(sampleId('counted design batch'))!

const sum = <Row>(rows: readonly Row[], valueOf: (row: Row) => number) =>
  rows.reduce((total, row) => total + valueOf(row), 0)

it('a batch has its figures: of 24 problems 9 are settled, 7 of them in time', async () => {
  const id = batch.DesignInspectionBatchID
  const { PostContent: groups, Callback } = await problemsOf!<DesignStatusCount[]>(GROUP, 'GetStatusGroup', {
    DesignInspectionBatchID: id,
    IsDeleted: 0,
  })
  expect(sum(groups, ({ int2 }) => int2)).toBe(24)
  expect(groups.find(({ int1 }) => int1 === DESIGN_PROBLEM_STATUS.CLOSED)).toEqual({ int1: 3, int2: 9 })
  const { Key, Value } = Callback as Record<'Key' | 'Value', number>
  // 9 of 24 problems are closed, which gives 37.50, and 7 of these 9 were settled in time, which
  // gives 77.78.
  expect([Key, Value].map((share) => (100 * share).toFixed(2))).toEqual(['37.50', '77.78'])
  const { PostContent: lines } = await problemsOf!<DesignCheckItemCount[]>(GROUP, 'GetCheckProblemItemInfoList', id)
  // The lines add up to the same batch: 16 + 7 + 1 = 24 problems, of which 5 + 4 + 0 = 9 are
  // closed. The order matters too: the item with the most problems comes first.
  expect(lines.map(({ ProblemCount, RectificaRate }) => [ProblemCount, (100 * RectificaRate).toFixed(2)])).toEqual([
    [16, '31.25'],
    [7, '57.14'],
    [1, '0.00'],
  ])
})

it("the figures of projects add up to those of their region, and those of regions to the group's", async () => {
  const all = (await regions!<DesignOverview>(GROUP, 'GetGeneralDesc', always)).PostContent
  const counts = (await regions!<(DesignProblemNumbers & RegionFields)[]>(GROUP, 'GetCheckProblemNumberList', always))
    .PostContent
  const both = (row: DesignProblemNumbers) => row.CheckProblemGroupNumber + row.CheckProblemRegionNumber
  // Holds only while the batch of every counted problem is an inspection by the group or by a
  // region, because a problem of another type is in the total but in neither number.
  expect(sum(counts, both)).toBe(all.CheckProblemNumber)
  const own = counts.find(({ RegionOrgID }) => RegionOrgID === batch.RegionOrgID)!
  const filter = { ...always, RegionOrgID: batch.RegionOrgID }
  const places = (
    await projects!<(DesignProblemNumbers & ParentProjectFields)[]>(GROUP, 'GetCheckProblemNumberList', filter)
  ).PostContent
  // The second value keeps the first from passing as 0 = 0 if the region had no problems.
  expect([sum(places, both), both(own) > 0]).toEqual([both(own), true])

  const kinds = (await regions!<ProjectProblems[]>(GROUP, 'GetProjectProblemNumberList', always)).PostContent
  const wish = { ...always, DesignInspectionCheckItemName: '设计问题' }
  const design = (await regions!<CheckTypeNumber[]>(GROUP, 'DesignInspectionRegionCheckType', wish)).PostContent
  // Problems split by their top check item: `kinds` counts those under another item than the
  // design one, `design` those under it. Together they must cover the total once.
  expect(sum(kinds, (row) => row.EngineeringProblemNumber) + sum(design, ({ Num }) => Num)).toBe(all.CheckProblemNumber)
  const shares = (await problemsOf!<DesignCategoryShare[]>(GROUP, 'GetSecondItemNameProportionList', wish)).PostContent
  expect([
    shares.map(({ ItemName }) => ItemName).sort(),
    sum(shares, (row) => row.ProblemCount),
    shares[0]!.TotalCount,
  ]).toEqual([['设计交圈', '设计优化', '设计缺陷'], sum(design, ({ Num }) => Num), sum(design, ({ Num }) => Num)])
})

it('problems and inspections count by their own days, and void problems not at all', async () => {
  const day = (text: string) => text.slice(0, 10)
  const period = {
    StartTime: `${day(batch.PlanDate)} 00:00:00`,
    EndTime: `${day(batch.PlanDate)} 23:59:59`,
    RegionOrgID: batch.RegionOrgID,
  }
  const overview = async () => (await regions!<DesignOverview>(GROUP, 'GetGeneralDesc', period)).PostContent
  const before = await overview()
  const problem = store
    .table(designProblems)
    .where({ DesignInspectionBatchID: batch.DesignInspectionBatchID, Status: DESIGN_PROBLEM_STATUS.CLOSED })[0]!
  const change = (fields: object) =>
    store.change(() => store.table(designProblems).update(problem.DesignInspectionCheckProblemID, fields))
  expect(before.InspectionNumber).toBeGreaterThan(0)
  // Moves the problem's own day out of the period while its batch stays planned inside it. The
  // total falls by one, which shows that `CreateTime` decides and not the day of the inspection.
  change({ CreateTime: timeWithSlashes() })
  expect((await overview()).CheckProblemNumber).toBe(before.CheckProblemNumber - 1)
  // The old time comes back in the same step, so the void status alone explains the missing
  // problem.
  change({ CreateTime: problem.CreateTime, Status: DESIGN_PROBLEM_STATUS.VOID })
  expect((await overview()).CheckProblemNumber).toBe(before.CheckProblemNumber - 1)
  // Undoes the last change. The rate below is compared with one taken before the changes, so the
  // problem has to count as closed again.
  change({ Status: DESIGN_PROBLEM_STATUS.CLOSED })
  const rates = (await regions!<(OnTimeRateFields & RegionFields)[]>(GROUP, 'GetProjectOnTimeRateList', period))
    .PostContent
  expect(rates.find(({ RegionOrgID }) => RegionOrgID === batch.RegionOrgID)!.RectificatOnTimeRate).toBe(
    before.RectificatOnTimeRate,
  )
})

// The requests are wrapped in functions, so that nothing is sent before the test itself runs.
it.each([
  ['the ranking of regions', () => regions!(CONTRACTOR, 'GetGeneralDesc', always)],
  ['the projects of a region', () => projects!(OWNER, 'GetOnTimeRateList', always)],
  ['the shares of check items', () => problemsOf!(REGION, 'GetItemNameProportionList', always)],
])('refuses %s to users without the right to it', async (_what, ask) => {
  expect((await ask()).State).toBe(7)
})

it('regions are sorted by their sum, in which only the first row of each type counts', () => {
  const row = (RegionOrgID: string, CheckType: number, Num: number) => ({
    RegionOrgID,
    RegionOrgName: RegionOrgID,
    CheckType,
    Num,
  })
  const { areaList, ...counts } = designProblemNumbersByRegion([
    row('a', 2, 5),
    row('a', 2, 9),
    row('b', 3, 4),
    row('c', 1, 1),
    row('c', 2, 1),
  ])
  // The sums are 0 for b, whose type 3 doesn't count, 1 + 1 = 2 for c, and 5 for a, whose second
  // row of type 2 is ignored. The lists hold the numbers of types 1 and 2 in that order of
  // regions.
  expect([areaList.map(({ RegionOrgID }) => RegionOrgID), counts]).toEqual([
    ['b', 'c', 'a'],
    { countList: [0, 1, 0], countList2: [0, 1, 5] },
  ])
})
