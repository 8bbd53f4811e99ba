import { beforeEach, expect, it } from 'vitest'
import { shell } from '@shell'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { FailedProblemSteps } from './keptSteps'
import type { ProblemRecord } from './record'

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  NativeUtil.storage('UserInfo', { ID: 'me', UserName: '高建军', OrgModel: { id: 'firm' } })
})

it.each([
  ['is kept while the problem is open', 1, '还没到', [], true],
  ['is deleted when the server has it after all', 1, '已灌浆', [], false],
  ['is kept when its author has sent the same text before', 1, '已整改', [], true],
  ['is kept when the server has the same text without its photo', 1, '已灌浆', [{ source: '_doc/wall.jpg' }], true],
  ['is deleted when the problem is finished', 200, '还没到', [], false],
])('a step that could not be sent %s', async (_fate, Status, Content, pics, isKept) => {
  const named = { CheckProblemID: 'p', ProblemTrackingType: '3' } as const
  await FailedProblemSteps.keep({ ...named, saveLocalTime: 'k', Content, pics, seen: 'no' })
  const steps = [
    { CreaterID: 'me', Content: '已整改', ProblemTrackingType: 3 },
    { CreaterID: 'boss', Content: '不合格', ProblemTrackingType: 5, ProblemTrackingID: 'no' },
    { CreaterID: 'me', Content: '已灌浆', ProblemTrackingType: 3, imgs: [] },
  ]
  await FailedProblemSteps.removeSettled({
    problem: { CheckProblemID: 'p', Status },
    steps,
  } as unknown as ProblemRecord)
  expect((await FailedProblemSteps.find(named)) !== undefined).toBe(isKept)
})
