import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import {
  assertDesignStepNotLate,
  DESIGN_PROBLEM_STATUS,
  DESIGN_PROBLEM_STEP,
  type DesignProblemModel,
  releaseShownDesignProblems,
} from '.'

const { post } = vi.hoisted(() => ({ post: vi.fn<(action: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
beforeEach(() => memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏' })))

const problem = (PrincipalID: string) =>
  ({ DesignInspectionCheckProblemID: 'D', DesignInspectionBatchID: 'B', PrincipalID }) as DesignProblemModel

it.each([
  ['that is unchanged since its list was loaded is released', { PrincipalID: 'first' }, 'other', true],
  ['that another user has given to a new principal is not released', { PrincipalID: 'second' }, 'other', false],
  ['that another user has released is not released again', { PrincipalID: 'first', Status: 1 }, 'other', false],
  ['that the user has corrected himself is released', { PrincipalID: 'second' }, 'me', true],
])('a problem %s', async (_, changes, CreaterID, isReleased) => {
  const released = vi.fn()
  const edit = {
    ProblemTracking: {
      DesignInspectionProblemTrackingID: 'T',
      ProblemTrackingType: 8,
      CreaterID,
      CreaterName: '赵伟',
      CreateTime: '2026/12/25 09:00:00',
    },
  }
  post.mockImplementation((action) => {
    if (action === 'BatchUpdateProblem') released()
    return Promise.resolve({
      PostContent:
        action === 'GetDsCheckProblemInfos' ? { BaseInfoModel: [edit] } : [{ ...problem('first'), ...changes }],
    })
  })
  const failure = await releaseShownDesignProblems([problem('first')]).catch(({ message }: Error) => message)
  expect([released.mock.calls.length, failure]).toEqual(
    isReleased ? [1, undefined] : [0, '赵伟已于12-25 09:00编辑记录'],
  )
})

it.each([
  ['that was voided', DESIGN_PROBLEM_STATUS.VOID, 'me'],
  ['that has a new principal', DESIGN_PROBLEM_STATUS.OPEN, 'other'],
])('a reply to a problem %s is refused, even if its author has seen that', async (_, Status, PrincipalID) => {
  const change = { DesignInspectionProblemTrackingID: 'T', ProblemTrackingType: 8, CreaterID: 'other' }
  post.mockResolvedValue({
    PostContent: { CheckProblemModel: { Status, PrincipalID }, BaseInfoModel: [{ ProblemTracking: change }] },
  })
  await expect(assertDesignStepNotLate('D', DESIGN_PROBLEM_STEP.REPLY, 'T')).rejects.toMatchObject({
    data: { State: 8, Msg: '其他人已编辑记录' },
  })
})
