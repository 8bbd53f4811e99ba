import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { PROBLEM_STATUS, PROBLEM_STEP, ProblemRecordService, ProblemTrackingService } from '@/services/checkProblems'
import { useFollowedProblem } from './record'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { id: 'firm', OrgType: 1 } }))
})

it.each([
  ['open', PROBLEM_STATUS.OPEN, PROBLEM_STATUS.RECTIFIED, [PROBLEM_STEP.COMMUNICATE]],
  ['closed by another user', PROBLEM_STATUS.DONE, PROBLEM_STATUS.DONE, []],
])('a waiting reply is shown, and no second one is offered: the problem is %s', async (_, Status, shown, offered) => {
  const problem = { CheckProblemID: 'leak', Status, RectificationID: 'me' }
  vi.spyOn(ProblemRecordService, 'readServerRecord').mockResolvedValue({ problem, steps: [] } as never)
  await ProblemTrackingService.saveLocalTracking({
    saveLocalTime: '7',
    CheckProblemID: 'leak',
    ProblemTrackingType: PROBLEM_STEP.REPLY,
    Content: '已凿除修补',
    pics: [],
  })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { detail } = scope.run(() => useFollowedProblem('leak', ''))!
  await vi.waitUntil(() => detail.data)
  expect(detail.data).toMatchObject({ problem: { Status: shown }, history: [{ text: '已凿除修补' }], offered })
})
