import { afterAll, beforeAll, expect, it } from 'vitest'
import { type RequestSender, signInWithoutPhone } from '../../tests/support/requests'
import { type SampleServer, startServer } from '../start'
import { HOUR, timeWithSlashes } from '../times'

let server: SampleServer

beforeAll(async () => {
  server = await startServer({ port: 0 })
})
afterAll(() => server.close())

const now = () => ({ StartTime: timeWithSlashes(Date.now() - HOUR), EndTime: timeWithSlashes() })

const countIn = async (ask: RequestSender, RegionOrgID: string | null) =>
  (await ask<{ CheckProblemCount: number }>('CheckProblem/GetCheckProblemReportStatistics', { ...now(), RegionOrgID }))
    .PostContent.CheckProblemCount

const pointsOf = async (ask: RequestSender) => {
  const { StartTime: BeginTime, EndTime } = now()
  return (
    (
      await ask<{ TotalScore: number } | null>('Engineering/IntegralAccountScoreRecord/GetBusinessTypeScore', {
        BeginTime,
        EndTime,
      })
    ).PostContent?.TotalScore ?? 0
  )
}

it('counts a new problem for its region, the group and its author, until it is void', async () => {
  const [engineer, manager] = await Promise.all([
    signInWithoutPhone(server.url, '13800000001'),
    signInWithoutPhone(server.url, '13800000006'),
  ])
  const { PostContent: organisations } = await manager<{ id: string; name: string }[]>('Org/GetAllOrgTree')
  const [east, west] = ['华东区域', '西南区域'].map((region) => organisations.find(({ name }) => name === region)!.id)
  const counts = () => Promise.all([null, east!, west!].map((region) => countIn(manager, region)))
  const [[group, here, there], points] = [await counts(), await pointsOf(engineer)]

  const [project] = (await engineer<{ ProID: string }[]>('Project/GetAuthorityProjectList')).PostContent
  const {
    PostContent: [CheckProblemID],
  } = await engineer<string[]>('CheckProblem/BatchCreate', [
    { CheckProblemModel: { ProID: project!.ProID, Status: 1 } },
  ])
  expect(await counts()).toEqual([group! + 1, here! + 1, there])
  expect(await countIn(engineer, west!)).toBe(0)
  expect(await pointsOf(engineer)).toBe(points + 2)

  await engineer('CheckProblem/Invalid', { ProblemTrackingModel: { CheckProblemID, ProblemTrackingType: 6 } })
  expect(await counts()).toEqual([group, here, there])
  expect(await pointsOf(engineer)).toBe(points)
})

it('refuses a report to users without the right to it', async () => {
  const contractor = await signInWithoutPhone(server.url, '13800000003')
  expect((await contractor('CheckProblem/GetCheckProblemReportStatistics', now())).State).toBe(7)
})

it('the problem counts of people, projects and regions add up to those of the group', async () => {
  const manager = await signInWithoutPhone(server.url, '13800000006')
  const period = { StartTime: timeWithSlashes(Date.now() - 30 * 24 * HOUR), EndTime: timeWithSlashes() }
  type Row = Record<'CheckProblemCount' | 'OverdueCount', number> & Record<string, unknown>
  const rows = async (action: string, place = {}) =>
    (await manager<Row[]>(`CheckProblem/${action}`, { ...period, ...place })).PostContent
  const sum = (list: Row[], key: string) => list.reduce((total, row) => total + Number(row[key]), 0)

  const { PostContent: all } = await manager<Row>('CheckProblem/GetCheckProblemInfo', period)
  const regions = await rows('GetRegionCheckProblemStatistics')
  expect([sum(regions, 'CheckProblemCount'), sum(regions, 'OverdueCount')]).toEqual([
    all.CheckProblemCount,
    all.OverdueCount,
  ])
  const { RegionOrgID, ...region } = regions[0]!
  const places = await rows('GetRegionCheckProblemStatistics', { RegionOrgID })
  expect(sum(places, 'CheckProblemCount')).toBe(region.CheckProblemCount)
  const kinds = ['GroupInspectionCount', 'RegionInspectionCount', 'ProjectInspectionCount', 'DailyCheckProblemCount']
  expect(kinds.reduce((total, kind) => total + sum(places, kind), 0)).toBe(region.CheckProblemCount)
  const { ProID: ProjectID, ...place } = places[0]!
  const people = await rows('GetProCheckProblemCreaterStatisticsList', { ProjectID })
  expect(sum(people, 'CheckProblemCount')).toBe(place.CheckProblemCount)
})
