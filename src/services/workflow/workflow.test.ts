import { beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import {
  approvalStateForUser,
  type CommonInfos,
  GetParameter,
  getListParameter,
  type ApprovalRouteLog,
  createApprovalTimeLimitReader,
  readOptionalParameter,
} from '.'

const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
beforeEach(() => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})
const answer = (...rows: object[]) => post.mockResolvedValueOnce({ State: 1, PostContent: rows })

it.each([
  ['true', true],
  ['[{"id":1}]', [{ id: 1 }]],
  ['现场签证', '现场签证'],
  ['', ''],
  [3, 3],
  [null, null],
])('a setting that holds %j reads as %j', async (Value, read) => {
  answer({ Value }, { Value: 'another' })
  expect(await GetParameter({ ParameterID: 'A' })).toEqual(read)
})

it('a missing setting gives an empty list, or undefined if it is optional', async () => {
  answer()
  expect(await GetParameter({ ParameterID: 'A' })).toEqual([])
  answer()
  expect(await readOptionalParameter({ ParameterID: 'A' })).toBeUndefined()
})

it.each([
  ['["a"]', ['a']],
  ['', []],
  [null, []],
])('a setting that holds %j gives the list %j', async (Value, entries) => {
  answer({ Value })
  expect(await getListParameter('A')).toEqual(entries)
})

it('the time limit of a turn is read again after each failure, and only once after a success', async () => {
  const limit = createApprovalTimeLimitReader()
  for (let tries = 0; tries < 3; tries++) {
    post.mockRejectedValueOnce(new Error('cut'))
    await expect(limit()).rejects.toThrow('cut')
  }
  answer({ Value: '3' })
  answer({ Value: '1' })
  expect([await limit(), await limit()]).toEqual(Array(2).fill({ Deadline: 3, WorkDayEnum: 1 }))
})

const route = ['builder', 'supervisor', 'owner'].map((AccountID) => ({
  NodeID: `node ${AccountID}`,
  AccountID,
  AccountName: AccountID,
}))
const turnOf = (CurrentAccountID: string): CommonInfos => ({
  WorkFlow: { FlowID: 'F', Status: 1, CreaterID: 'builder', CurrentAccountID },
  WorkFlowNodeList: route,
})

it('people to whom a document can be sent back are listed with their firms', () => {
  const RouteLogList = [{ AccountID: 'builder', OrgName: '甲公司' }] as ApprovalRouteLog[]
  expect(approvalStateForUser({ ...turnOf('supervisor'), RouteLogList }, 2, 'supervisor').routeList).toEqual([
    { ...route[0], OrgName: '甲公司' },
  ])
})

it.each<[string, string, number, CommonInfos, boolean, boolean, string[]]>([
  ['has the last turn', 'owner', 2, turnOf('owner'), true, false, ['builder', 'supervisor']],
  ['is first on site', 'supervisor', 2, turnOf('supervisor'), true, false, ['builder']],
  ['got his document back', 'builder', 5, turnOf('builder'), true, true, []],
  ['has a draft', 'builder', 1, turnOf('builder'), false, true, []],
  ['waits', 'builder', 2, turnOf('owner'), false, true, ['builder', 'supervisor']],
  ['decides for the office', 'office', 3, turnOf('office'), true, false, []],
  ['reads a document without an approval', 'builder', 2, { WorkFlowNodeList: route }, false, true, []],
])('the approval state is right for a user who %s', (_, user, Status, infos, isHis, isAuthor, targets) => {
  const { workFlowShow, workFlowNodeShow, routeList } = approvalStateForUser(infos, Status, user)
  expect([workFlowShow, workFlowNodeShow, routeList.map(({ AccountID }) => AccountID)]).toEqual([
    isHis,
    isAuthor,
    targets,
  ])
})
