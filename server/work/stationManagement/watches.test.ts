import { expect, it } from 'vitest'
import {
  type ConstructionEntry,
  STATION_STATUS,
  type StationRecord,
  type SupervisorLog,
} from '../../../src/services/stationManagement/records'
import { CONTRACTOR, SampleCompany, SUPERVISOR } from '../../../tests/support/sampleCompany'
import { buildings } from '../../company/records'
import { SLAB_CONCRETING } from '../../dictionaries/stationTexts'
import { stationCheckItems, stationTypes } from '../../dictionaries/stationTypes'
import { stationRecords } from './watches'

const COLLEAGUE = '13800000008'
const company = await SampleCompany.create()
const { store, project } = company
const send = company.sender('Engineering/SupervisorLog')
const problems = company.sender('CheckProblem')

const type = store.table(stationTypes).where({ SupervisorTypeName: SLAB_CONCRETING })[0]!
const items = store.table(stationCheckItems).where({ SupervisorTypeID: type.SupervisorTypeID })
const { BuildingID } = store.table(buildings).where({ ProjectID: project.ProID })[0]!

let clock = 0
const entry = (place: number, IsComplete = 1) =>
  ({
    ...items[place],
    IsComplete,
    CreateTime: `2026-03-01 08:00:${String(clock++).padStart(2, '0')}`,
    ImgList: [],
  }) as unknown as ConstructionEntry

const log = (more: Partial<SupervisorLog> = {}) => ({
  SupervisorTypeID: type.SupervisorTypeID,
  ProjectID: project.ProID,
  BuildingID,
  StartTime: '2026-03-01 08:00',
  IsCompleted: 0,
  HandoverID: company.accountOf(COLLEAGUE),
  ...more,
})
const body = (more: object = {}) => ({
  SupervisorLog: log(),
  ConstructionList: [],
  CheckDataList: [],
  CheckProblemList: [],
  ...more,
})

const start = async (more?: object) =>
  (await send<string>(SUPERVISOR, 'Create', body(more), `watch ${clock++}`)).PostContent
const read = async (id: string) => (await send<StationRecord>(SUPERVISOR, 'Get', id)).PostContent
const judged = ({ ConstructionList }: StationRecord) =>
  ConstructionList.map(({ CheckItemName }) => items.findIndex((item) => item.CheckItemName === CheckItemName))

it('a new record that is sent again with changes is refused if a colleague has changed it meanwhile', async () => {
  const { PostContent: id } = await send<string>(SUPERVISOR, 'Create', body(), 'lost response')
  await send(COLLEAGUE, 'Update', { ...(await read(id)), ConstructionList: [entry(0)] })
  expect(
    await send(SUPERVISOR, 'Create', body({ SupervisorLog: log({ Remark: '下雨' }) }), 'lost response'),
  ).toMatchObject({ State: 2, Msg: '其他人已修改该旁站记录，本次修改未保存' })
  expect(judged(await read(id))).toEqual([0])
})

it('problems of a station record are closed like any others, and the record counts the open ones', async () => {
  const problem = (saveLocalTime: string, more: object = {}) => ({
    CheckProblemModel: {
      ProblemType: 5,
      ProblemDescription: '旁站登记问题',
      saveLocalTime,
      ProjectPicTagJson: [],
      ...more,
    },
    ImgFileList: [],
  })
  const contractor = {
    ContractorsID: 'firm',
    RectificationID: company.accountOf(CONTRACTOR),
    RetestID: company.accountOf(SUPERVISOR),
  }
  const id = await start({
    CheckProblemList: [
      problem('a', contractor),
      problem('b', { ...contractor, missionStatus: 0, RectificationID: '', IsDirect: false }),
    ],
  })
  const { SupervisorLog, CheckProblemList } = await read(id)
  expect(SupervisorLog.CheckProblemDescription).toBe('2')
  expect(CheckProblemList).toMatchObject([{ Status: 1, CheckBatchID: id, ProID: project.ProID }, { Status: 3 }])
  const since = (minutes: number) => ({ UpdateTimeStart: new Date(Date.now() + minutes * 60_000).toISOString() })
  const mine = (minutes: number) =>
    send<{ SupervisorLogList: SupervisorLog[] }>(COLLEAGUE, 'SynchronizeMyList', since(minutes))
  for (const each of CheckProblemList as unknown as { CheckProblemID: string }[]) {
    await problems(SUPERVISOR, 'Invalid', {
      ProblemTrackingModel: { CheckProblemID: each.CheckProblemID, Content: '重复' },
    })
  }
  await send(SUPERVISOR, 'Update', { ...(await read(id)), CheckProblemList: [] })
  expect((await read(id)).SupervisorLog.CheckProblemDescription).toBe('finish')
  expect((await read(id)).CheckProblemList).toHaveLength(2)
  expect(
    (await mine(-1)).PostContent.SupervisorLogList.find((row) => row.SupervisorLogID === id)?.CheckProblemDescription,
  ).toBe('finish')
  expect((await mine(1)).PostContent.SupervisorLogList).toEqual([])
})

it('problems that are entered anew after a lost response replace the first ones, unless a step on those has followed', async () => {
  const problem = (saveLocalTime: string, ProblemSupplement: string) => ({
    CheckProblemModel: {
      ProblemType: 5,
      ProblemDescription: '旁站登记问题',
      saveLocalTime,
      ProblemSupplement,
      ProjectPicTagJson: [],
    },
    ImgFileList: [],
  })
  const id = await start()
  const copy = await read(id)
  const change = async (...CheckProblemList: object[]) => {
    expect(await send(SUPERVISOR, 'Update', { ...copy, CheckProblemList }, 'same change')).toMatchObject({ State: 1 })
    return (await read(id)).CheckProblemList as unknown as { CheckProblemID: string; ProblemSupplement: string }[]
  }
  const supplements = (rows: { ProblemSupplement: string }[]) =>
    rows.map(({ ProblemSupplement }) => ProblemSupplement).sort()
  await change(problem('a', 'one'))
  const [first] = await change(problem('b', 'once more'))
  expect(supplements(await change(problem('b', 'once more'), problem('c', 'two')))).toEqual(['once more', 'two'])
  await problems(SUPERVISOR, 'Invalid', {
    ProblemTrackingModel: { CheckProblemID: first!.CheckProblemID, Content: '重复' },
  })
  expect(supplements(await change(problem('d', 'three'), problem('e', 'four')))).toEqual(['four', 'once more', 'three'])
})

it('station records refuse changes by strangers, changes after they are void, and places outside the project', async () => {
  const id = await start()
  const copy = await read(id)
  expect(await send(CONTRACTOR, 'Update', copy)).toMatchObject({ State: 2, Msg: '您没有参与这次旁站，不能修改' })
  const gone = store
    .table(stationRecords)
    .all()
    .find(({ end }) => end.Status === STATION_STATUS.VOID)!
  expect(await send(SUPERVISOR, 'Update', await read(gone.SupervisorLogID))).toMatchObject({
    State: 2,
    Msg: '该旁站记录已作废，不能修改',
  })
  expect(await send(SUPERVISOR, 'Create', body({ SupervisorLog: log({ ProjectID: 'elsewhere' }) }))).toMatchObject({
    State: 2,
  })
  expect(await send(SUPERVISOR, 'Create', body({ SupervisorLog: log({ BuildingID: 'elsewhere' }) }))).toMatchObject({
    State: 2,
  })
})
