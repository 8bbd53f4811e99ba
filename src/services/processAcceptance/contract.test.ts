import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { http, installRequestLayer } from '@/app/request'
import { DBUtils } from '@/db'
import type { AcceptanceDraft } from './form'
import type { ProcessAcceptanceRecord } from './records'
import { ProcessAcceptanceService } from './service'
import { fetchAcceptanceSiteStates, GetProcessAcceptancePageList } from '.'

/** Checks what other areas and foreign servers rely on: return values, stored rows, and requests. */

let answer: unknown
let request: [path: string, content: unknown] | undefined

installRequestLayer({ returnToLogin: () => Promise.resolve() })

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  answer = []
  request = undefined
  http.defaults.adapter = (config) => {
    const { PostContent } = JSON.parse(config.data as string) as Record<string, unknown>
    request = [config.url!.split('/').slice(-2).join('/'), PostContent]
    const text = JSON.stringify({ State: 1, PostContent: answer })
    const data = config.responseType === 'blob' ? new Blob([text]) : text
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
})

const point = (ID?: string) => ({
  ProcessAcceptancePointModel: { ID, AcceptancePointID: 'joint' },
  ProcessAcceptancePointImgList: [],
})
const record = {
  ProcessAcceptanceModel: {},
  ProcessAcceptancePointList: [point('known'), point()],
} as unknown as ProcessAcceptanceRecord
const verdict = { ID: 'bath', IsPass: true, ProcessAcceptancePointList: record.ProcessAcceptancePointList }
const draft = { saveLocalTime: 7, ID: 'bath' } as AcceptanceDraft
const { ProcessAcceptanceBatchCreate, ProcessAcceptanceBatchUpdate, ProcessAcceptanceAccepting, ...service } =
  ProcessAcceptanceService

it.each<[string, () => Promise<unknown>, answer: unknown, request?: [path: string, content: unknown]]>([
  [
    'an acceptance',
    () => service.GetSingleProcessAcceptance('bath'),
    [],
    ['ProcessAcceptance/GetSingleProcessAcceptance', 'bath'],
  ],
  [
    'its points',
    () => service.GetListAcceptancePoint({ ProcessAcceptanceItemID: 'seal' }),
    [],
    ['AcceptancePoint/GetList', { ProcessAcceptanceItemID: 'seal' }],
  ],
  [
    'applications',
    () => ProcessAcceptanceBatchCreate([record]),
    [],
    ['ProcessAcceptance/BatchCreate', [structuredClone(record)]],
  ],
  [
    'further applications',
    () => ProcessAcceptanceBatchUpdate([record]),
    [],
    ['ProcessAcceptance/BatchUpdate', [{ ProcessAcceptanceModel: {}, ProcessAcceptancePointList: [point()] }]],
  ],
  [
    'verdicts',
    () => ProcessAcceptanceAccepting([{ ...verdict, missionStatus: 200 } as typeof verdict]),
    [],
    ['ProcessAcceptance/Accepting', [verdict]],
  ],
  ['voiding', () => service.Abolished('bath'), [], ['ProcessAcceptance/Abolished', 'bath']],
  [
    'states of places',
    () => service.SynchronizeProcessAcceptanceSiteList({ ProjectGuidList: ['here'] }),
    [],
    ['ProcessAcceptance/SynchronizeProcessAcceptanceSiteList', { ProjectGuidList: ['here'], LastUpdateTime: null }],
  ],
  ['an upload without waiting records', () => service.AllSynchronizeBuildingList(), undefined],
  [
    'a draft in place of another',
    async () => {
      await service.updateInsert({ ...draft, saveLocalTime: 6 }, { ID: 'other' })
      await service.updateInsert(draft, { ID: 'bath' })
      return DBUtils.sql.select('t_local_acceptance')
    },
    [draft],
  ],
])('%s: what is sent and answered', async (_, run, expected, sent) => {
  expect(await run()).toEqual(expected)
  expect(request).toEqual(sent && JSON.parse(JSON.stringify(sent)))
})

it('deleted acceptances and those of other items leave a floor free, even if the server returns them', async () => {
  const place = { ProcessAcceptanceItemID: 'seal', FloorID: '3', BuildingUnitID: 'unit', Status: 2 }
  answer = [
    { ...place, IsDeleted: 1 },
    { ...place, ProcessAcceptanceItemID: 'tiles' },
    { ...place, FloorID: '4' },
  ]
  const states = await fetchAcceptanceSiteStates('here', 'seal')
  expect(['3', '4'].map((floor) => states.ofFloor('seal', floor, 'unit'))).toEqual([255, 2])
})

it('the list leaves out deleted acceptances, even if the server returns them', async () => {
  const present = { ProcessAcceptanceID: 'present' }
  answer = { Items: [{ ProcessAcceptanceID: 'gone', IsDeleted: true }, present], TotalItems: 2 }
  expect(await GetProcessAcceptancePageList({}, { PageNumber: 1, PageSize: 10 })).toMatchObject({
    Items: [present],
  })
})

it('a download returns the addresses of the pictures, and stores the first picture with its acceptance', async () => {
  const picture = { BusinessFileID: 'file', FileUrl: 'a.jpg', ID: 'other' }
  const model = { ID: 'entry', AcceptancePointID: 'joint', ProcessAcceptanceID: 'bath' }
  answer = [
    {
      ProcessAcceptanceModel: { ProcessAcceptanceID: 'bath' },
      ProcessAcceptanceSiteList: [{ ID: 'gone', IsDeleted: true }],
      ProcessAcceptancePointList: [
        { ProcessAcceptancePointModel: { ...model, ID: 'first' }, ProcessAcceptancePointImgList: null },
        { ProcessAcceptancePointModel: model, ProcessAcceptancePointImgList: [picture] },
      ],
    },
  ]
  expect(await service.SynchronizeProcessAcceptanceList({ ProjectGuidList: ['here'] })).toEqual(['a.jpg'])
  expect(await DBUtils.sql.select('t_process_ProcessAcceptanceModel')).toEqual([
    { ProcessAcceptanceID: 'bath', fristImg: { ...picture, ...model } },
  ])
  expect(await DBUtils.sql.select('t_process_ProcessAcceptanceSiteList')).toEqual([])
})
