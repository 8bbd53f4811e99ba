import { expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { assertNodeUnchangedBeforeDecision } from './happenings'
import { PLAN_NODE_REPORT_STATE } from './rules'

const { post } = vi.hoisted(() => ({ post: vi.fn<(action: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it.each([
  ['another user has decided, even if the reviewer has seen that decision', 'other', '赵伟已于12-25 09:00'],
  ["the reviewer's own decision has arrived, so that he can repeat it", 'me', undefined],
])('a decision on a node for which %s', async (_, CreaterID, message) => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏' }))
  const { APPROVED } = PLAN_NODE_REPORT_STATE
  const decision = {
    ScheduleItemRecordingID: 'seen',
    AuditStatus: APPROVED,
    CreaterID,
    CreaterName: '赵伟',
    CreateTime: '2026/12/25 09:00:00',
  }
  post.mockResolvedValue({
    PostContent: {
      ScheduleItemModel: { AuditStatus: APPROVED, ReviewerID: 'me' },
      ScheduleItemRecordingList: [{ ScheduleItemRecordingModel: decision }],
    },
  })
  const failure = await assertNodeUnchangedBeforeDecision('node', 'seen').catch((error: Error) => error.message)
  expect(failure).toEqual(message && expect.stringContaining(message))
})
