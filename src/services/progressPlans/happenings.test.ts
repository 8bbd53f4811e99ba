import { expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { assertReportNotLate, assertReviewNotLate } from './happenings'
import { PLAN_NODE_REPORT_STATE } from './rules'

const { post } = vi.hoisted(() => ({ post: vi.fn<(action: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it.each([
  ['report', assertReportNotLate],
  ['review', assertReviewNotLate],
])('a %s of an approved node is refused, even if its author has seen the approval', async (_, assertNotLate) => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏' }))
  const AuditStatus = PLAN_NODE_REPORT_STATE.APPROVED
  // Servers needn't send the id of an author.
  const approval = {
    ScheduleItemRecordingID: 'seen',
    AuditStatus,
    CreaterName: '赵伟',
    CreateTime: '2026/12/25 09:00:00',
  }
  post.mockResolvedValue({
    PostContent: {
      ScheduleItemModel: { AuditStatus, PrincipalID: 'me', ReviewerID: 'me' },
      ScheduleItemRecordingList: [{ ScheduleItemRecordingModel: approval }],
    },
  })
  await expect(assertNotLate('node', 'seen')).rejects.toMatchObject({
    data: { State: 8, Msg: '赵伟已于12-25 09:00审核通过' },
  })
})
