import { beforeEach, expect, it } from 'vitest'
import { findMistakeMessage } from '@/components/form'
import { problemValuesOfDraft } from '@/components/problemForm'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { positionText, specialProblemFormKind } from './specialProblem'

const kind = specialProblemFormKind({ CheckItemID: 'seal', CheckItemName: '窗框密封', session: 'batch' })
const settings = { levels: ['一般'], daysToDeadline: 7 }

beforeEach(() => {
  memoryPhone.reset()
  NativeUtil.storage('UserInfo', { ID: 'me', UserName: '陈立群', OrgModel: { id: 'firm' } })
  NativeUtil.session('batch', {
    InspectionBatchID: 'b',
    InspectionBatchName: '七月巡检',
    CcAccountStr: 'c',
    CcAccountNameStr: '沈佳宁',
  })
})

const newProblem = (change = {}) => ({
  ...kind.empty,
  ...kind.valuesOfNewProblem(settings),
  pics: [{ source: '_doc/a.jpg' }],
  ProblemDescription: '渗漏',
  ...change,
})

it('a problem that is not assigned directly is saved as unassigned, without any people', () => {
  const record = kind.toRecord(newProblem())
  expect(record).toMatchObject({
    Status: 3,
    ProblemType: 2,
    CheckBatchID: 'b',
    CheckItemID: 'seal',
    ProblemLevel: '个别问题',
    RetestID: '',
    CcAccountStr: '',
  })
  expect(JSON.stringify(record)).not.toContain('CheckProblemType')
  expect({ ...kind.empty, ...problemValuesOfDraft(record) }).toMatchObject({
    CheckBatchID: 'b',
    IsDirect: false,
    RetestID: '',
  })
})

it('a problem that is assigned directly needs a rectifier, and is saved with him', () => {
  const direct = newProblem({ IsDirect: true })
  expect(findMistakeMessage(direct, kind.checks)).toBe('请选择整改人')
  const complete = { ...direct, RectificationID: 'r', RectificationOrgID: 'o' }
  expect(findMistakeMessage(complete, kind.checks)).toBeUndefined()
  expect(kind.toRecord(complete)).toMatchObject({ Status: 1, RectificationID: 'r', RetestID: 'me', CcAccountStr: 'c' })
})

it.each([
  [{ BuildingName: '3#楼', BuildingUnitName: '2', FloorName: '5', RoomName: '502' }, '3#楼-2单元5层502'],
  [{ BuildingName: '地下室', FloorName: '-1' }, '地下室-1层'],
  [{}, ''],
])('the text for the position %j is %j', (place, text) => {
  expect(positionText(newProblem(place))).toBe(text)
})

it('a new problem has neither level nor deadline when the settings could not be read', () => {
  expect(kind.valuesOfNewProblem({ ...settings, daysToDeadline: null })).toMatchObject({
    ProblemLevel: null,
    RectificationDate: null,
  })
})
