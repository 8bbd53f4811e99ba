import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import { findProgressReport } from '@/services/imageProgress'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useImageProgress } from './imageProgress'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const section = (id: string, ProjectPicID: string) => ({
  PrimaryContractRangeID: id,
  PrimaryContractRangeName: id,
  ProjectPicID,
})
const point = (Point: string) => ({ ReportPointID: `point ${Point}`, Point, PointAddress: '{"left":1,"top":2}' })

let sections: object[]
let points: Record<string, object[]>
let reports: object[]
let refused: string
let asked: [key: string, content: unknown][]

beforeEach(() => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = '1'
  sections = [section('A', 'pic'), section('B', 'pic'), section('C', '')]
  points = { A: ['1', '2', '3'].map(point), B: [point('9')], C: [] }
  reports = []
  refused = ''
  asked = []
  post.mockImplementation((key: string, { PostContent: content }: { PostContent: never }) => {
    asked.push([key, content])
    if (key === refused) return Promise.reject(Object.assign(new Error('cut'), { code: 'ERR_NETWORK' }))
    const answers: Record<string, () => unknown> = {
      GetPageListPrimaryContractRange: () => sections,
      ReportPointGetList: () => points[(content as { ContractRangeID: string }).ContractRangeID],
      LoadProjectPic: () => ({ PicUrl: 'plan.png' }),
      ReportPointSchedule: () => ({ Items: reports, CurrentPage: 1, TotalPages: 1, TotalItems: 0 }),
    }
    return Promise.resolve({ PostContent: answers[key]!() })
  })
})

const settle = () => new Promise((resolve) => setTimeout(resolve, 10))
const askedFor = (key: string) =>
  asked
    .splice(0)
    .filter(([each]) => each === key)
    .map(([, content]) => content)
const reportsOf = (ContractRangeID: string, ReportPointID: string | null) =>
  expect.objectContaining({ ContractRangeID, ReportPointID, BuildingID: 'house' })

async function open(options: Partial<Parameters<typeof useImageProgress>[0]> = {}) {
  const progress = effectScope().run(() => useImageProgress({ ProID: 'p', building: 'house', ...options }))!
  await settle()
  return progress
}

it('a newly chosen section shows the reports of all its points, and `load` returns to the first section', async () => {
  const progress = await open()
  expect(asked[0]).toEqual([
    'GetPageListPrimaryContractRange',
    expect.objectContaining({ ProID: 'p', BuildingIDList: ['house'] }),
  ])
  expect(askedFor('ReportPointSchedule')).toEqual([reportsOf('A', null)])
  progress.tab.value = 3
  await settle()
  expect(askedFor('ReportPointSchedule')).toEqual([reportsOf('A', 'point 3')])

  vi.spyOn(NativeUI, 'showList').mockResolvedValueOnce(sections[1]!)
  await progress.chooseSection()
  await settle()
  expect(progress.tabs.value).toEqual(['全', '9'])
  expect(askedFor('ReportPointSchedule')).toEqual([reportsOf('B', null)])
  progress.load()
  await settle()
  expect([progress.section.value, askedFor('ReportPointSchedule')]).toEqual([sections[0], [reportsOf('A', null)]])
})

it('when points are removed, the chosen tab keeps its index, or the tab of all points is chosen if that index is gone', async () => {
  const progress = await open()
  progress.tab.value = 2
  await settle()
  points.A = ['1', '3'].map(point)
  progress.points.reload()
  await settle()
  expect([progress.tab.value, askedFor('ReportPointSchedule').at(-1)]).toEqual([2, reportsOf('A', 'point 3')])
  points.A = [point('1')]
  progress.points.reload()
  await settle()
  expect([progress.tab.value, askedFor('ReportPointSchedule')]).toEqual([0, [reportsOf('A', null)]])
})

it('a drawing is loaded once, even for two sections, and again after a failure', async () => {
  const progress = await open()
  refused = 'LoadProjectPic'
  await progress.showPoints()
  expect([progress.drawing.value, askedFor('LoadProjectPic')]).toEqual([null, ['pic']])
  refused = ''
  await progress.showPoints()
  expect(progress.drawing.value).toMatchObject({
    address: 'plan.png',
    points: [{ Point: '1', left: 1, top: 2 }, {}, {}],
  })
  const back = vi.fn<(event: { __isPreventDefault: boolean }) => void>()
  EventUtil.on(EventUtil.ENUMS.BACK_BUTTON, back)
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect([progress.drawing.value, back.mock.lastCall![0].__isPreventDefault]).toEqual([null, true])

  vi.spyOn(NativeUI, 'showList').mockResolvedValueOnce(sections[1]!).mockResolvedValueOnce(sections[2]!)
  await progress.chooseSection()
  await settle()
  await progress.showPoints()
  expect([progress.drawing.value?.points.length, askedFor('LoadProjectPic')]).toEqual([1, ['pic']])
  progress.drawing.value = null
  await progress.chooseSection()
  await progress.showPoints()
  expect([progress.drawing.value, askedFor('LoadProjectPic')]).toEqual([null, []])
  expect(memoryPhone.toasts).toEqual(['操作没有完成，请重试', '无施工图信息'])
})

it('sections that could not be loaded can be loaded again', async () => {
  refused = 'GetPageListPrimaryContractRange'
  const progress = await open()
  refused = ''
  progress.retrySections.value!()
  await settle()
  expect([progress.retrySections.value, progress.section.value, progress.tabs.value.length]).toEqual([
    undefined,
    sections[0],
    4,
  ])
})

it.each([undefined, null])('reports whose id is %s can be unfolded one by one', async (ReportPointScheduleID) => {
  reports = ['基础', '主体'].map((Remark) => ({
    ReportPointScheduleModel: { ReportPointScheduleID, Remark },
    ReportPointScheduleImgList: [],
  }))
  const { reports: list } = await open()
  list.patch(list.idOf(list.rows[1]!), { _expand: true })
  expect(list.rows.map(({ Remark, _expand }) => [Remark, _expand])).toEqual([
    ['基础', false],
    ['主体', true],
  ])
})

it('a report is found by its id among all reports, and no other report takes the place of a missing one', async () => {
  const Items = ['new', 'old'].map((ReportPointScheduleID) => ({ ReportPointScheduleModel: { ReportPointScheduleID } }))
  post.mockImplementation(() => Promise.resolve({ PostContent: { Items } }))
  expect(await findProgressReport('old')).toMatchObject({ ReportPointScheduleID: 'old' })
  expect(await findProgressReport('missing')).toBeUndefined()
})

it.each([
  ['no project', { ProID: undefined }, []],
  ['no sections', {}, ['GetPageListPrimaryContractRange']],
])('with %s the list is empty, and nothing else is requested', async (_name, options, keys) => {
  sections = []
  const progress = await open(options)
  await progress.chooseSection()
  expect([progress.reports.state, progress.tabs.value, asked.map(([key]) => key), memoryPhone.toasts]).toEqual([
    'ready',
    [],
    keys,
    ['无标段信息'],
  ])
})
