import type { InternalAxiosRequestConfig } from 'axios'
import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { http, type RequestObject } from '@/app/request'
import { DBUtils } from '@/db'
import * as baseData from '.'
import * as forwarded from './forwarded'

const operations = { ...baseData, ...forwarded }

/** The requests to the server: the last part of the address, and the content. */
let asked: [string, unknown][]
let rows: object[]

http.defaults.adapter = ({ url, data, ...config }: InternalAxiosRequestConfig) => {
  asked.push([url!.split('/').at(-1)!, (JSON.parse(data as string) as RequestObject).PostContent])
  const answer = new Blob([JSON.stringify({ State: 1, PostContent: rows })])
  return Promise.resolve({ data: answer, status: 200, statusText: '', headers: {}, config: { ...config, url, data } })
}

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  asked = []
  rows = []
})

type Name = keyof typeof operations

const run = (name: Name, argument: unknown) =>
  (operations[name] as (argument: unknown, progress: () => void) => Promise<unknown>)(argument, () => undefined)

const OF_PROJECTS = { ProjectGuidList: ['p'] }
const NEW = { ...OF_PROJECTS, LastUpdateTime: null }

it.each<[Name, unknown, action: string, sent: unknown, table: string, key: string]>([
  ['GetCheckItemList', null, 'SynchronizeCheckItemList', null, 't_check_item', 'CheckItemID'],
  ['GetListMeasureItem', null, 'GetList', { UpdateTime: null }, 't_measureItem', 'MeasureItemID'],
  ['GetInspectionCheckItem', { PostContent: {} }, 'GetList', {}, 't_inspection_item', 'InspectionCheckItemID'],
  [
    'GetInspectionTemplateChildList',
    { PostContent: {} },
    'GetInspectionTemplateChildList',
    {},
    't_inspection_class',
    'InspectionTemplateChildID',
  ],
  ['GetProblemList', null, 'SynchronizeProblemList', null, 't_problem', 'ProblemID'],
  [
    'GetProcessAcceptanceItemList',
    null,
    'SynchronizeProcessAcceptanceItemList',
    null,
    't_process_acceptance',
    'ProcessAcceptanceItemID',
  ],
  ['GetAcceptancePointList', null, 'SynchronizeAcceptancePointList', null, 't_acceptance_point', 'AcceptancePointID'],
  ['GetProfessionList', null, 'SynchronizeProfessionList', null, 't_profession', 'ProfessionID'],
  ['GetParameterList', { Code: 'K' }, 'GetParameter', { Code: 'K' }, 't_parameter', 'ParameterID'],
  ['DesignInspectionParameterSettingsList', {}, 'List', {}, 't_design_inspection_parameter', 'ParameterID'],
  ['SynchronizeProjectList', null, 'SynchronizeProjectList', undefined, 't_projects_Synchronize', 'ProID'],
  [
    'SynchronizePrimaryContractRangeList',
    OF_PROJECTS,
    'SynchronizePrimaryContractRangeList',
    NEW,
    't_segment',
    'PrimaryContractRangeID',
  ],
  ['SynchronizeContractRangeList', OF_PROJECTS, 'SynchronizeContractRangeList', NEW, 't_unit', 'ContractRangeID'],
  ['SynchronizeBuildingList', OF_PROJECTS, 'SynchronizeBuildingList', NEW, 't_building', 'BuildingID'],
  ['SynchronizeBuildingUnitList', OF_PROJECTS, 'SynchronizeBuildingUnitList', NEW, 't_building_unit', 'BuildingUnitID'],
  ['SynchronizeContractorsList', OF_PROJECTS, 'SynchronizeContractorsList', NEW, 't_contractors', 'ContractorsID'],
  ['synchronizationGetCheckBatch', OF_PROJECTS, 'SynchronizeCheckBatchList', NEW, 't_check_batch', 'CheckBatchID'],
  ['GetProcessAcceptanceSiteList', OF_PROJECTS, 'SynchronizeProcessAcceptanceSiteList', NEW, 't_process_status', 'ID'],
  [
    'GetReportPoint',
    OF_PROJECTS,
    'List',
    { ProjectIDList: ['p'], UpdateTimeStart: null },
    't_report_point',
    'ReportPointID',
  ],
])('%s stores the rows by their key and returns them', async (name, argument, action, sent, table, key) => {
  const [poor, rich, other] = [{ [key]: 'a' }, { [key]: 'a', text: '301' }, { [key]: 'b' }]
  rows = [poor, rich, other]
  expect(await run(name, argument)).toEqual([rich, poor, other])
  expect(asked).toEqual([[action, sent]])
  expect(await DBUtils.sql.select(table)).toEqual([rich, { ...other, text: null }])
})

const DESIGN_BATCHES = 'DesignInspectionBatchIDList'

it.each<[Name, object, sent: object, table: string, key: string, picture: string, more?: object]>([
  ['SynchronizeFloorList', OF_PROJECTS, NEW, 't_floor', 'FloorID', 'FloorImg'],
  ['SynchronizeRoomList', OF_PROJECTS, NEW, 't_room', 'RoomID', 'HouseTypePic'],
  ['SynchronizeProjectPicList', OF_PROJECTS, NEW, 't_plan_pic', 'ProjectPicID', 'PicUrl', { PicType: 2 }],
  ['SynchronizeParticipantsList', OF_PROJECTS, NEW, 't_participants', 'ParticipantsID', 'headimg'],
  [
    'SynchronizeAccountList',
    { ProjectOrgIDList: ['o'] },
    { ProjectOrgIDList: ['o'], LastUpdateTime: null },
    't_personnel_company',
    'id',
    'headimg',
    { OrgID: 'o' },
  ],
  [
    'SynchronizeDepartmentAccountList',
    {},
    { [DESIGN_BATCHES]: ['d'], UpdateTime: null },
    't_department_account',
    'DepartmentAccountID',
    'HeadImg',
  ],
])('%s returns the pictures of the rows that it has stored', async (name, content, sent, table, key, picture, more) => {
  await DBUtils.sql.create('t_design_inspection_batch', ['DesignInspectionBatchID'], { DesignInspectionBatchID: 'd' })
  const row = { [key]: 'a', [picture]: 'a.jpg', ...more }
  rows = [row, { ...row, [key]: 'b', [picture]: '' }, { ...row, [key]: 'c', [picture]: 'c.jpg', IsDeleted: true }]
  expect(await run(name, content)).toEqual(['a.jpg'])
  expect(asked.map(([, content]) => content)).toEqual([sent])
  expect((await DBUtils.sql.select(table)).map((stored) => stored[key])).toEqual(['a', 'b'])
})

it('offers synchronised projects as choices, too, and keeps them when the server returns an empty list', async () => {
  rows = [{ ProID: 'a' }]
  await baseData.GetAuthorityProjectList()
  rows = [{ ProID: 'b', ProName: 'B' }]
  await baseData.SynchronizeProjectList()
  rows = []
  expect(await baseData.SynchronizeProjectList()).toEqual([])
  expect((await DBUtils.sql.select('t_projects')).map(({ ProID }) => ProID)).toEqual(['a', 'b'])
  expect(await DBUtils.sql.select('t_projects_Synchronize')).toEqual([{ ProID: 'b', ProName: 'B' }])
})

it.each<Name>([
  'synchronizationUploadCheckProblem',
  'synchronizationUploadProblemTracking',
  'SynchronizeUploadBuildingList',
  'AllSynchronizeSaveMeasure',
  'BatchCreateProblem',
  'BatchProblem',
  'uploadCustomerProblemsTracking',
  'uploadImageProgress',
])('%s sends no request when no records wait', async (name) => {
  await run(name, () => undefined)
  expect(asked).toEqual([])
})
