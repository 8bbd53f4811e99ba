/*
 * Tests the workload figures through requests to one sample company that both tests share. Each
 * test reads the figures, changes something and reads them again, because the sample data already
 * contains work. The first covers the choice of party, period and project; the second follows an
 * acceptance from its creation until it is void, in the workload as well as in the scores.
 */
import { expect, it } from 'vitest'
import type { StaffWork } from '../../src/services/workload'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { buildings } from '../company/records'
import { processItems } from '../dictionaries/records'
import { timeWithSlashes } from '../times'
import { calculateScores } from '../work/scores'

const company = await SampleCompany.create()
const {
  project: { ProID },
} = company

it('the work of a person counts only for his party, and in the period in which he did it', async () => {
  const ask = company.sender('Statistics')
  const ofParty = async (OrgType: number[], StartTime: string | null, EndTime: string | null) =>
    (await ask<StaffWork[]>(OWNER, 'GetStaffWorkloadCount', { ProID, OrgType, StartTime, EndTime })).PostContent
  // Undefined means that the person has no row at all, which differs from a row with the count 0.
  // The check for party 4 relies on this.
  const problemsOf = (rows: StaffWork[]) => rows.find(({ UserName }) => UserName === '周敏')?.CheckProblemNum
  // One minute either way of now. The limits are fixed once, so that the counts before and after
  // the new problem cover the same period, and the problem must be created within that minute.
  const today = [timeWithSlashes(Date.now() - 60_000), timeWithSlashes(Date.now() + 60_000)] as const
  const [before, all] = [problemsOf(await ofParty([3], ...today)), problemsOf(await ofParty([3], null, null))]

  await company.sender('CheckProblem')(OWNER, 'BatchCreate', [
    { CheckProblemModel: { ProID, ProblemDescription: '……' } },
  ])
  expect(problemsOf(await ofParty([3], ...today))).toBe(before! + 1)
  expect(problemsOf(await ofParty([3], null, null))).toBe(all! + 1)
  expect(problemsOf(await ofParty([4], null, null))).toBeUndefined()
  expect(
    (await ofParty([1, 5], null, null)).filter((row) => row.MeasureRecordNum && row.ProcessCreateNum).length,
  ).toBeGreaterThan(0)
  expect((await ask(CONTRACTOR, 'GetStaffWorkloadCount', { ProID, OrgType: [3] })).State).toBe(7)
  expect((await ask(SUPERVISOR, 'GetStaffWorkloadCount', { ProID: 'other', OrgType: [3] })).Msg).toBe('您不在此项目中')
})

it('an acceptance that becomes void counts as no work, and earns no points', async () => {
  const { store } = company
  const item = store.table(processItems).where({ ProcessAcceptanceItemName: '墙砖铺贴' })[0]!
  const { BuildingID } = store.table(buildings).where({ ProjectID: ProID })[0]!
  // Joins the workload with the number of scores, so that the last comparison fails if the void
  // acceptance leaves a trace in either.
  const shown = async () => {
    const { PostContent: work } = await company.sender('Statistics')<StaffWork[]>(OWNER, 'GetStaffWorkloadCount', {
      ProID,
      OrgType: [1, 5],
      StartTime: null,
      EndTime: null,
    })
    return { work, points: calculateScores(store, company.project.TopOrgID).length }
  }
  const before = await shown()
  const acceptances = company.sender('ProcessAcceptance')
  const { PostContent: id } = await acceptances<string>(CONTRACTOR, 'Create', {
    ProcessAcceptanceModel: {
      ProID,
      ProcessAcceptanceItemID: item.ProcessAcceptanceItemID,
      PositionStr: '楼顶',
      AcceptanceAccountStr: company.accountOf(SUPERVISOR),
    },
    ProcessAcceptanceSiteList: [{ BuildingID }],
  })
  expect(await shown()).not.toEqual(before)
  expect(await acceptances(SUPERVISOR, 'Abolished', id)).toMatchObject({ State: 1 })
  expect(await shown()).toEqual(before)
})
