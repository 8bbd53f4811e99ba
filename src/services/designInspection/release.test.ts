import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { type DesignProblemModel, releaseShownDesignProblems } from '.'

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
