/*
 * Drives the worker and health check actions of a sample company and verifies what they leave
 * behind. One worker is registered, found to have a fever, updated and corrected, and each step
 * builds on the checks that the earlier ones stored. The order of the steps therefore matters, as
 * do the keys: a repeated key stands for the same request sent again.
 */
import { beforeAll, expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany } from '../../tests/support/sampleCompany'
import type { Worker, WorkerCounts } from '../../src/services/epidemicPrevention/records'
import { healthChecks } from './siteWorkers'

let company: SampleCompany
let ProjectID: string
beforeAll(async () => {
  company = await SampleCompany.create()
  ProjectID = company.project.ProID
})

const registration = (Name: string) => ({
  ProjectID,
  PersonnelRecordModel: { Name, Mobile: '13700001234', IDCard: '420101198001011234', IsRework: true },
  RecentTravelModel: {},
  ContactHistoryModel: { IsStay: true },
  DetectionInformationModel: { Temperature: '36.5', IsDiscomfort: false },
})

it('counts and lists follow from the newest check of each worker, and a changed worker can not change the check of another', async () => {
  const people = company.sender('Antiepidemic/PersonnelRecord')
  const checks = company.sender('Antiepidemic/DetectionInformation')
  const counts = async () => (await people<WorkerCounts>(OWNER, 'GetTypeNumber', { ProjectID })).PostContent
  const search = async (SearchType: number, SearchContent = '罗新') =>
    (
      await people<{ Items: Worker[] }>(OWNER, 'GetSimplePageList', {
        ProjectID,
        SearchType,
        SearchContent,
        OrderBy: 'IsAbnormal desc, Name asc',
      })
    ).PostContent.Items

  // The company has workers of its own, so the later counts are compared with these.
  const before = await counts()
  // The response was lost, and the worker is sent again with his name corrected.
  await people(CONTRACTOR, 'Create', registration('罗心'), 'key')
  await people(CONTRACTOR, 'Create', registration('罗新'), 'key')
  // Both calls share a key, so one worker is added. He counts as followed through `IsStay`, and
  // the check from his registration keeps him out of `UndetectedNumber`.
  expect(await counts()).toEqual({
    ...before,
    TotalNumber: before.TotalNumber! + 1,
    FollowNumber: before.FollowNumber! + 1,
  })
  const [worker] = await search(2)
  expect(worker).toMatchObject({ Name: '罗新', TodayFrequency: 1, IsAbnormal: false })
  expect(await search(0, '1234')).toContainEqual(worker)

  const { PRID } = worker!
  const fever = { PRID, Temperature: 100, IsDiscomfort: false, Remark: '' }
  expect(await checks(OWNER, 'Create', fever, 'first')).toMatchObject({ Callback: { Count: 2, IsAbnormal: true } })
  // The repeated key adds no check: the count stays at 2, one from the registration and one from
  // this fever.
  expect(await checks(OWNER, 'Create', fever, 'first')).toMatchObject({ Callback: { Count: 2, IsAbnormal: true } })
  expect(await search(3)).toHaveLength(1)
  // An update without a check leaves the fever as the newest one, so the worker stays abnormal.
  const unchecked = { ...registration('罗新'), PRID, DetectionInformationModel: null }
  expect(await people(OWNER, 'Update', unchecked)).toMatchObject({ State: 1 })
  const foreign = company.store
    .table(healthChecks)
    .all()
    .find((check) => check.PRID !== PRID)
  expect(await people(OWNER, 'Update', { ...unchecked, DetectionInformationModel: foreign })).toMatchObject({
    State: 2,
  })
  expect(await search(3)).toHaveLength(1)

  // The page starts with the newest check, so the first item is the fever. Correcting it makes the
  // worker normal again.
  const { PostContent } = await checks<{ Items: object[] }>(OWNER, 'GetPage', { PRID })
  expect(await checks(CONTRACTOR, 'Update', { ...PostContent.Items[0], Temperature: 1 })).toMatchObject({ State: 1 })
  expect(await search(3)).toEqual([])
  // This check is accepted with two before it today, the next one is refused with three.
  expect(await checks(OWNER, 'Create', fever, 'third')).toMatchObject({ Callback: { Count: 3 } })
  expect(await checks(OWNER, 'Create', fever, 'fourth')).toMatchObject({
    State: 2,
    Msg: '已超过今日检测次数记录限数，不允许添加',
  })
})
