import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import {
  assertNoNewDesignEvents,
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
  ['that is unchanged since its list was loaded is released', 'first', 'other', true],
  ['that another user has given to a new principal is not released', 'second', 'other', false],
  ['that the user has corrected himself is released', 'second', 'me', true],
])('a problem %s', async (_, PrincipalID, CreaterID, isReleased) => {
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
      PostContent: action === 'GetDsCheckProblemInfos' ? { BaseInfoModel: [edit] } : [problem(PrincipalID)],
    })
  })
  const failure = await releaseShownDesignProblems([problem('first')]).catch(({ message }: Error) => message)
  expect([released.mock.calls.length, failure]).toEqual(
    isReleased ? [1, undefined] : [0, '赵伟已于12-25 09:00编辑记录'],
  )
})

it.each([
  [
    'that another user has voided is not sent, even if its author has seen that',
    'VOID',
    'other',
    '赵伟已于12-25 09:00作废问题',
  ],
  ['that has arrived without a response can be sent again', 'REPLY', 'me', undefined],
  ['that has arrived without a response can be sent again after its approval', 'AGREE', 'other', undefined],
] as const)('a reply to a problem %s', async (_, kind, CreaterID, message) => {
  const step = (id: string, type: keyof typeof DESIGN_PROBLEM_STEP, author: string, hour: number) => ({
    ProblemTracking: {
      DesignInspectionProblemTrackingID: id,
      ProblemTrackingType: DESIGN_PROBLEM_STEP[type],
      CreaterID: author,
      CreaterName: '赵伟',
      CreateTime: `2026/12/25 0${hour}:00:00`,
    },
  })
  const BaseInfoModel =
    kind === 'AGREE'
      ? [step('seen', 'RELEASE', 'other', 7), step('reply', 'REPLY', 'me', 8), step('approval', kind, CreaterID, 9)]
      : [step('first reply', 'REPLY', 'me', 7), step('seen', kind, CreaterID, 9)]
  const Status = DESIGN_PROBLEM_STATUS[({ VOID: 'VOID', REPLY: 'RECTIFIED', AGREE: 'CLOSED' } as const)[kind]]
  post.mockResolvedValue({ PostContent: { CheckProblemModel: { Status, PrincipalID: 'me' }, BaseInfoModel } })
  const failure = await assertNoNewDesignEvents('D', DESIGN_PROBLEM_STEP.REPLY, 'seen').catch(
    (error: Error) => error.message,
  )
  expect(failure).toBe(message)
})
