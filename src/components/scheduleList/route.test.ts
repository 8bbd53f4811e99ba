import { beforeEach, expect, it, vi } from 'vitest'
import type { ApprovalRouteLog } from '@/services/workflow'
import type { CostOperateLog } from '@/services/workflow/logs'
import {
  isApprovalStepPending,
  loadApprovalSteps,
  mayReplaceApprovers,
  orderApprovalSteps,
  approvalStepText,
  approvalStepTime,
} from './route'

const { post } = vi.hoisted(() => ({ post: vi.fn<(key: string) => Promise<unknown>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const node = (
  AccountName: string,
  Status: number,
  LogTime = '0001/01/01 00:00:00',
  Desciption = '',
): ApprovalRouteLog => ({
  NodeID: AccountName,
  AccountID: AccountName,
  AccountName,
  LogTime,
  WorkDay: 0,
  Desciption,
  Status,
})
const route = [
  node('next', 1),
  node('starter', 5, '2026/05/01 08:00:00'),
  node('last', 0, '0001-01-01T00:00:00'),
  node('second', 2, '2026/05/03 08:00:00', '同意'),
]
const cost: CostOperateLog = { CreaterName: 'cost', CreateTime: '2026-05-02 08:00:00', Content: '已复核', LogType: 2 }

beforeEach(() => {
  post.mockReset()
})

it('past steps are sorted by time, and the pending ones follow', () => {
  const steps = orderApprovalSteps(route, [cost])
  const shown = steps.map((step, at) => [
    step.AccountName,
    approvalStepText(step, at),
    approvalStepTime(step),
    isApprovalStepPending(step, at),
  ])
  expect(shown).toEqual([
    ['starter', '发起审批', '2026-05-01 08:00:00', false],
    ['cost', '甲方内部审核通过:已复核', '2026-05-02 08:00:00', false],
    ['second', '审批通过:同意', '2026-05-03 08:00:00', false],
    ['next', '', '', true],
    ['last', '', '', true],
  ])
})

it.each([
  ['WorkFlowGetCommonInfos', ['发起审批 已复核']],
  ['CostSynergyOperateLogList', ['发起审批', '审批通过:同意', '', '']],
])('the steps of one source are shown although %s fails', async (failing, texts) => {
  post.mockImplementation((key) => {
    if (key === failing) return Promise.reject(new Error('gone'))
    return Promise.resolve({ PostContent: key === 'WorkFlowGetCommonInfos' ? { RouteLogList: route } : [cost] })
  })
  const { steps, complete } = await loadApprovalSteps('document')
  expect([steps.map(approvalStepText), complete]).toEqual([texts, false])
})

it.each([
  ['the starter', 1, { ID: 'a' }, true],
  ['an administrator', 1, { ID: 'b', AccountLevelEnum: 255 }, true],
  ['an administrator whose stored level is a text', 1, { ID: 'b', AccountLevelEnum: '255' as never }, true],
  ['another user', 1, { ID: 'b', AccountLevelEnum: 1 }, false],
  ['the starter after the end', 2, { ID: 'a' }, false],
])('whether %s may replace people at approval status %i', (_, Status, user, allowed) => {
  expect(mayReplaceApprovers({ FlowID: 'f', Status, CreaterID: 'a' }, user)).toBe(allowed)
})
