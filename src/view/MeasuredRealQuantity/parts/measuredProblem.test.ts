import { afterEach, beforeEach, expect, it, test, vi } from 'vitest'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { findMistakeMessage } from '@/components/form'
import { localProblemFromFoundProblemValues, type FoundProblemValues } from '@/components/problemForm'
import { NativeUtil } from '@/native'
import { type Project, storeCurrentProject } from '@/services/projects'
import { NO_ID } from '@/utils/noId'
import {
  emptyMeasuredProblem,
  storeRecentMeasuredProblemChoices,
  measuredProblemChecks,
  createProblemFromMeasurement,
} from './measuredProblem'

const measurement = {
  selectRoomArr: {
    BuildingID: 'b',
    BuildingName: '3#楼',
    BuildingUnitID: 'u',
    UnitName: '2',
    FloorID: 'f',
    FloorName: '5',
    RoomID: NO_ID,
    RoomName: null,
  },
  checkPointList: [{ left: 10, top: 20 }],
  CheckBatchID: 'measured',
  ProjectPicUrl: 'plan.png',
  checkItemID: 'wall',
  checkItemName: '砌筑工程-垂直度',
}

beforeEach(() => {
  memoryPhone.reset()
  vi.useFakeTimers({ now: new Date(2026, 11, 22, 10, 30) })
  NativeUtil.storage('UserInfo', { ID: 'me', UserName: '周敏', OrgModel: { id: 'o1' } })
  NativeUtil.session('realQuantityCheckProblem', JSON.stringify(measurement))
  storeCurrentProject({ ProID: 'here' } as Project)
})
afterEach(() => {
  vi.useRealTimers()
})

const open = (change: Partial<FoundProblemValues> = {}): FoundProblemValues => ({
  ...emptyMeasuredProblem,
  ...createProblemFromMeasurement()!,
  ...change,
})

test('a new problem takes its place, marks and check item from the measurement, and its people from the last one in the same project', () => {
  const people = {
    ContractorsID: 'c',
    ContractorsName: '一建',
    RectificationID: 'r',
    RectificationName: '高建军',
    RectificationOrgID: 'o2',
  }
  storeRecentMeasuredProblemChoices(
    open({ ...people, CheckItemID: 'other', ProjectPicUrl: 'other.png', FloorName: '6' }),
  )
  const values = open()
  expect(findMistakeMessage(values, measuredProblemChecks)).toBeUndefined()
  expect(localProblemFromFoundProblemValues(values, 200)).toMatchObject({
    ...people,
    CheckBatchID: 'measured',
    CheckProblemType: 3,
    ProblemType: 1,
    CheckItemID: 'wall',
    ProjectPicUrl: 'plan.png',
    ProjectPicTagJson: '[{"left":10,"top":20}]',
    position: '3#楼\n2单元\n5层\n',
    FloorName: '5',
    RoomName: null,
    RectificationDate: '2026-12-29 23:59:59',
    RetestID: 'me',
    ProblemDescription: '实测不合格',
    missionStatus: 200,
  })
  storeCurrentProject({ ProID: 'elsewhere' } as Project)
  expect(open()).toMatchObject({ ContractorsID: '', RectificationID: '', RectificationOrgID: '' })
})

it.each([
  ['no value out of tolerance', { checkPointList: [] }, '请标记位置'],
  ['no value out of tolerance and no plan', { checkPointList: [], ProjectPicUrl: null }, '请标记位置'],
  ['no responsible unit', {}, '请选择责任单位'],
])('a problem with %s is not sent', (_, change, mistake) => {
  NativeUtil.session('realQuantityCheckProblem', { ...measurement, ...change })
  expect(findMistakeMessage(open(), measuredProblemChecks)).toBe(mistake)
})

test('without a saved measurement no problem is created', () => {
  NativeUtil.session('realQuantityCheckProblem', { ...measurement, CheckBatchID: null })
  expect(createProblemFromMeasurement()).toBeNull()
})
