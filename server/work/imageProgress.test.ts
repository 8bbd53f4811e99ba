import { expect, it } from 'vitest'
import type {
  ListedProgressReport,
  NewReportPoint,
  ReportPoint,
  SentProgressReport,
} from '../../src/services/imageProgress/records'
import { CONTRACTOR, OWNER, SampleCompany } from '../../tests/support/sampleCompany'
import { buildings, projects, sections } from '../company/records'
import { reportPoints } from './imageProgress'
import { sentMessages } from './tasks'

const SUBCONTRACTOR = '13800000004'

const company = await SampleCompany.create()
const {
  store,
  project: { ProID },
} = company
const sendPoint = company.sender('ReportPoint')
const sendReport = company.sender('ReportPointSchedule')

const sectionOf = (ProjectID = ProID) => store.table(sections).where({ ProID: ProjectID })[0]!.PrimaryContractRangeID
const ContractRangeID = sectionOf()
const covered = store.table(buildings).where({ PrimaryContractRangeID: ContractRangeID })
const elsewhere = () => store.table(projects).where({ ProName: '锦城里' })[0]!.ProID

const newPoint = (Point: string, fields: Partial<NewReportPoint> = {}): NewReportPoint => ({
  Point,
  ProjectID: ProID,
  ContractRangeID,
  PointAddress: '{"left":32.5,"top":13.75}',
  ReportPointBuildingList: [covered[1]!],
  ...fields,
})
const points = async (filter: object = {}) =>
  (
    await sendPoint<ReportPoint[]>(OWNER, 'List2', {
      ContractRangeID,
      IsDeleted: false,
      OrderBy: 'Point asc',
      ...filter,
    })
  ).PostContent
const numbers = async (filter?: object) => (await points(filter)).map(({ Point }) => Point)

const newReport = (fields: Partial<SentProgressReport> = {}): SentProgressReport => ({
  ProjectID: ProID,
  ContractRangeID,
  ReportPointID: store.table(reportPoints).where({ ContractRangeID })[0]!.ReportPointID,
  Point: '1',
  BuildingIDStr: '',
  BuildingNameStr: '',
  Status: 2,
  Remark: '1#楼主体结构已完成9层',
  AcccountList: [],
  ImgList: ['a.jpg'],
  ...fields,
})
const reports = async (filter: object = {}) =>
  (
    await sendReport<{ Items: ListedProgressReport[] }>(OWNER, 'GetPage', {
      ContractRangeID,
      IsDeleted: false,
      ...filter,
    })
  ).PostContent.Items

it.each<[name: string, who: string, wish: () => NewReportPoint[]]>([
  ['a number that the section has, written otherwise', OWNER, () => [newPoint('30'), newPoint('01')]],
  ['the same number twice', OWNER, () => [newPoint('30'), newPoint('030')]],
  ['a number that is not valid', OWNER, () => [newPoint('-3')]],
  ['a place beside the drawing', OWNER, () => [newPoint('30', { PointAddress: '{"left":101,"top":3}' })]],
  ['a place that cannot be read', OWNER, () => [newPoint('30', { PointAddress: 'left' })]],
  ['a point without a building of the section', OWNER, () => [newPoint('30', { ReportPointBuildingList: [] })]],
  [
    'a section of another project',
    OWNER,
    () => [newPoint('30', { ProjectID: elsewhere(), ContractRangeID: sectionOf(elsewhere()) })],
  ],
  ['a user without the right', SUBCONTRACTOR, () => [newPoint('30')]],
])('new points are refused for %s', async (_name, who, wish) => {
  const before = await numbers()
  expect(await sendPoint(who, 'Create2', wish())).toMatchObject({
    State: expect.toBeOneOf([2, 7]),
    Msg: expect.stringMatching(/./),
  })
  expect(await numbers()).toEqual(before)
})

it('points that are sent again after a lost response replace the first ones, and are listed by their numbers', async () => {
  await sendPoint(OWNER, 'Create2', [newPoint('30'), newPoint('31')], 'editor')
  const first = (await points()).find(({ Point }) => Point === '30')
  expect((await sendPoint(OWNER, 'Create2', [newPoint('30'), newPoint('4')], 'editor')).State).toBe(1)
  expect(await numbers()).toEqual(['1', '2', '3', '4', '10', '30'])
  expect((await points()).find(({ Point }) => Point === '30')).toEqual(first)
  expect(await numbers({ BuildingID: covered[1]!.BuildingID })).toEqual(['2', '4', '10', '30'])
})

it('a deleted point frees its number and takes no new reports, but keeps its old ones', async () => {
  const { ReportPointID } = (await points()).find(({ Point }) => Point === '2')!
  const before = await reports({ ReportPointID })
  expect(before.length).toBeGreaterThan(0)
  for (let time = 0; time < 2; time++) expect((await sendPoint(OWNER, 'Delete', ReportPointID)).State).toBe(1)
  expect(await sendReport(CONTRACTOR, 'Create', [newReport({ ReportPointID })])).toMatchObject({
    State: 2,
    Msg: expect.stringContaining('删除'),
  })
  expect(await reports({ ReportPointID })).toEqual(before)
  expect((await sendPoint(OWNER, 'Create2', [newPoint('02')])).State).toBe(1)
})

it.each<[name: string, who: string, fields: () => Partial<SentProgressReport>]>([
  ['without a photo', CONTRACTOR, () => ({ ImgList: [] })],
  ['with something else for a photo', CONTRACTOR, () => ({ ImgList: ['a.jpg', {}] as string[] })],
  ['without a status', CONTRACTOR, () => ({ Status: null })],
  ['without a text', CONTRACTOR, () => ({ Remark: ' ' })],
  ['for a project of others', OWNER, () => store.table(reportPoints).where({ ProjectID: elsewhere() })[0]!],
  ['without the right', SUBCONTRACTOR, () => ({})],
])('a report %s is refused', async (_name, who, fields) => {
  expect(await sendReport(who, 'Create', [newReport(fields())])).toMatchObject({
    State: expect.toBeOneOf([2, 7]),
    Msg: expect.stringMatching(/./),
  })
})

it('a report that is sent again after a lost response is stored once, with its changes, and those with a copy get one message', async () => {
  const count = (await reports()).length
  const AcccountList = [{ string1: '周敏', ID: company.accountOf(OWNER) }]
  await sendReport(CONTRACTOR, 'Create', [newReport({ AcccountList })], 'form')
  await sendReport(
    CONTRACTOR,
    'Create',
    [newReport({ AcccountList, Remark: '1#楼主体结构已完成10层', ImgList: ['b.jpg', 'c.jpg'] })],
    'form',
  )
  const [newest, ...others] = await reports()
  expect(others).toHaveLength(count)
  expect(newest).toMatchObject({
    ReportPointScheduleModel: { Remark: '1#楼主体结构已完成10层', Status: 2, Point: '1', BuildingNameStr: '1#楼' },
    ReportPointScheduleImgList: [{ ImgUrl: 'b.jpg' }, { ImgUrl: 'c.jpg' }],
  })
  const { ReportPointScheduleID } = newest!.ReportPointScheduleModel
  const messages = store
    .table(sentMessages)
    .all()
    .filter(({ message }) => message.ID === ReportPointScheduleID)
  expect(messages).toMatchObject([{ AccountID: company.accountOf(OWNER), message: { Code: 7 } }])
})

it('several reports in one request are all kept, and stored once if the request is sent again', async () => {
  const count = (await reports()).length
  const both = [newReport({ Remark: '一层' }), newReport({ Remark: '二层' })]
  for (let time = 0; time < 2; time++) await sendReport(CONTRACTOR, 'Create', both, 'several')
  const texts = (await reports()).map(({ ReportPointScheduleModel: { Remark } }) => Remark)
  expect([texts.length, ...texts.slice(0, 2)]).toEqual([count + 2, '二层', '一层'])
})
