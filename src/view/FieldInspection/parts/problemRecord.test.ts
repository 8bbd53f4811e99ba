import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUI } from '@/native/ui'
import { PROBLEM_STATUS, ProblemRecordService, ProblemTrackingService, PROBLEM_STEP } from '@/services/checkProblems'
import { pause } from '@/utils/pause'
import { useProblemRecord } from './problemRecord'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))

const problem = { CheckProblemID: 'leak', Status: PROBLEM_STATUS.UNASSIGNED, ProblemType: 2, CheckBatchID: 'b' }
const refused = {
  saveLocalTime: 'k',
  CheckProblemID: 'leak',
  ProblemTrackingType: PROBLEM_STEP.COMMUNICATE,
  Content: '请尽快',
  pics: [],
  refusal: '太长',
}

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { id: 'firm', OrgType: 4 } }))
  vi.spyOn(ProblemRecordService, 'GetSingleCheckProblem').mockResolvedValue({ problem, steps: [] } as never)
  vi.spyOn(ProblemRecordService, 'readStoredRecord').mockResolvedValue({ problem, steps: [] } as never)
  vi.spyOn(ProblemTrackingService, 'unsentSteps').mockResolvedValue([refused] as never)
})

function open() {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return scope.run(() => useProblemRecord('leak'))!
}

it.each([
  ['the person who is liable for its batch', 'me', ['问题指派', '问题沟通']],
  ['nobody else', 'her', ['问题沟通']],
])('an unassigned problem of a special inspection can be assigned by %s', async (_, PersonLiableID, texts) => {
  vi.spyOn(ProblemRecordService, 'InspectionBatchGetSingle').mockResolvedValue({ PersonLiableID })
  const { detail, actions } = open()
  await vi.waitUntil(() => detail.data?.history)
  expect(actions.value.map(({ text }) => text)).toEqual(texts)
})

const server = { problem: { ...problem, Status: PROBLEM_STATUS.OPEN }, steps: [] }
const copy = { Status: PROBLEM_STATUS.UNASSIGNED }

it.each([
  [
    'answers after half a minute',
    () => pause(30_000).then(() => server),
    { isAnswered: true, problem: server.problem },
  ],
  ['gives no answer', () => Promise.reject(new Error('cut')), { isAnswered: false, problem: copy }],
  ['refuses', () => Promise.reject({ data: { State: 2, Msg: '该问题已被删除' } } as never), undefined],
])("the phone's copy of a record replaces only a missing response: the server %s", async (_, ask, shown) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(ProblemRecordService, 'GetSingleCheckProblem').mockImplementation(ask as never)
  const { detail } = open()
  await vi.advanceTimersByTimeAsync(31_000)
  expect(detail.loading).toBe(false)
  if (shown) expect(detail.data).toMatchObject(shown)
  else expect(detail).toMatchObject({ data: undefined, failure: '该问题已被删除' })
})

it('a step taken offline appears in an open record that has no copy on the phone', async () => {
  vi.spyOn(ProblemRecordService, 'GetSingleCheckProblem').mockResolvedValue(server as never)
  vi.spyOn(ProblemRecordService, 'readStoredRecord').mockResolvedValue(null)
  const { detail, actions } = open()
  await vi.waitUntil(() => detail.data)
  EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE, (EventUtil.NETWORK.NOW = EventUtil.NETWORK.OFFLINE))
  await ProblemTrackingService.saveLocalTracking({
    saveLocalTime: '7',
    CheckProblemID: 'leak',
    ProblemTrackingType: PROBLEM_STEP.REPLY,
    pics: [],
  } as never)
  detail.reload()
  await vi.waitUntil(() => detail.data!.problem.Status === PROBLEM_STATUS.RECTIFIED)
  expect([detail.failure, actions.value.length > 0]).toEqual(['', true])
})

it('a refused step stays in the record until its author confirms its deletion', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.OFFLINE
  const remove = vi.spyOn(ProblemTrackingService, 'deleteRefusedStep').mockResolvedValue(undefined)
  const { detail, removeRefused } = open()
  await vi.waitUntil(() => detail.data?.history)
  expect(detail.data!.history).toMatchObject([{ text: '请尽快' }])
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValueOnce(0).mockResolvedValueOnce(1)
  await removeRefused(refused as never)
  expect(remove).not.toHaveBeenCalled()
  await removeRefused(refused as never)
  expect([ask.mock.calls.length, remove.mock.calls]).toEqual([2, [[refused]]])
})
