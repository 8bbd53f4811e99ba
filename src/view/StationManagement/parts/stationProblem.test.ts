import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { findMistakeMessage } from '@/components/form'
import { findPlanOnPhone } from '@/components/planMarks/plans'
import { foundProblemChecks, type FoundProblemValues } from '@/components/problemForm'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { storeCurrentProject, type Project } from '@/services/projects'
import {
  putStationProblemsInSession,
  type ProblemFieldsOfStation,
  readStationProblemsInSession,
} from '@/services/stationManagement'
import {
  findStationProblem,
  saveStationProblem,
  listUnsentStationProblems,
  deleteStationProblemDraft,
} from '@/services/stationManagement/problems'
import { emptyStationProblem, newStationProblemValues, toProblemFormValues, toStationProblem } from './stationProblem'

const info: ProblemFieldsOfStation = {
  BuildingID: 'b',
  BuildingName: 'A-1栋',
  BuildingUnitID: null,
  UnitName: '2',
  FloorID: 'f',
  FloorName: '5',
  RoomID: null,
  RoomName: null,
  checkItemID: 'type',
  checkItemName: '浇筑',
  ProjectPicUrl: 'plan.png',
  ProjectPicTagJson: '[{"left":10,"top":20}]',
  ProjectID: 'p1',
  ProjectName: '一期',
}
const people = { ContractorsID: 'c', RectificationID: 'r', RectificationOrgID: 'o2' }

beforeEach(() => {
  memoryPhone.reset()
  vi.useFakeTimers({ now: new Date(2026, 11, 22, 10, 30) })
  NativeUtil.storage('UserInfo', { ID: 'me', UserName: '周敏', OrgModel: { id: 'o1' } })
  storeCurrentProject({ ProID: 'p1', ProName: '一期', OrgID: 'o9' } as Project)
  putStationProblemsInSession({ CheckProblemList: [], info })
})
afterEach(() => {
  vi.useRealTimers()
})

const raise = async (change: Partial<ProblemFieldsOfStation> = {}): Promise<FoundProblemValues> => ({
  ...emptyStationProblem,
  ...(await newStationProblemValues({ ...info, ...change })),
})

it('a new problem has the place of its record and a deadline in a week', async () => {
  expect(toStationProblem(await raise(), 200)).toEqual({
    pics: [],
    CheckProblemType: 1,
    Status: 1,
    CheckBatchID: '',
    CheckBatchName: '',
    BuildingID: 'b',
    BuildingName: 'A-1栋',
    BuildingUnitID: null,
    BuildingUnitName: '2',
    FloorID: 'f',
    FloorName: '5',
    RoomID: null,
    RoomName: null,
    position: 'A-1栋\n2单元\n5层\n',
    ProjectPicUrl: 'plan.png',
    ProjectPicTagJson: info.ProjectPicTagJson,
    CheckItemID: 'type',
    CheckItemName: '浇筑',
    ProblemID: '',
    ProblemDescription: '旁站登记问题',
    ProblemLevel: '一般',
    ProblemSupplement: '',
    ContractorsID: '',
    ContractorsName: '',
    RectificationOrgID: '',
    RectificationID: '',
    RectificationName: '',
    RectificationDate: '2026-12-29 23:59:59',
    RetestOrgID: 'o1',
    RetestID: 'me',
    RetestName: '周敏',
    CcAccountStr: '',
    CcAccountNameStr: '',
    ProID: 'p1',
    ProName: '一期',
    OrgID: 'o9',
    missionStatus: 200,
    ProblemType: 5,
    IsDirect: true,
    saveLocalTime: expect.any(String) as string,
  })
})

it.each<[string, Partial<ProblemFieldsOfStation>, string | undefined]>([
  ['with a mark', {}, undefined],
  ['without a mark', { ProjectPicTagJson: null }, '请标记位置'],
  ['without a mark, in a place without a plan', { ProjectPicTagJson: null, ProjectPicUrl: null }, undefined],
  [
    'without a mark, if the plan is not on the phone',
    { ProjectPicTagJson: null, ProjectPicUrl: 'lost.png' },
    undefined,
  ],
])('a problem must have a mark if its plan can be shown: %s', async (_, change, mistake) => {
  await findPlanOnPhone('lost.png')
  expect(findMistakeMessage({ ...(await raise(change)), ...people }, foundProblemChecks)).toBe(mistake)
})

it('a draft that is opened and submitted stays one problem, and can no longer be deleted', async () => {
  const values = await raise()
  for (let count = 0; count < 2; count++) saveStationProblem(toStationProblem(values, 0))
  saveStationProblem(toStationProblem(await raise(), 0))
  expect(listUnsentStationProblems().map(({ unsentText }) => unsentText)).toEqual(['草稿', '草稿'])
  const opened = { ...emptyStationProblem, ...toProblemFormValues(findStationProblem(values.saveLocalTime)!) }
  expect(opened).toMatchObject({ ...values, CreateTime: expect.any(Number) as number })
  saveStationProblem(toStationProblem(opened, 200))
  expect(listUnsentStationProblems().map(({ unsentText }) => unsentText)).toEqual(['待上传', '草稿'])
  expect([deleteStationProblemDraft(values.saveLocalTime), readStationProblemsInSession()]).toMatchObject([
    false,
    { info, CheckProblemList: [{}, {}] },
  ])
})

it('a problem of a record in another project belongs to that project', async () => {
  vi.useRealTimers()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  await DBUtils.saveRecords('t_projects', 'ProID', { ProID: 'p2', OrgID: 'o2' })
  const elsewhere = { ProID: 'p2', ProName: '二期', OrgID: 'o2' }
  expect(await raise({ ProjectID: 'p2', ProjectName: '二期' })).toMatchObject(elsewhere)
})
