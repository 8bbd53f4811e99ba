/*
 * Tests the replacement of an approver over HTTP, against one sample server that all steps share.
 * Signing in gives a function that posts with the token of that account. The test uses it to go
 * from a project to a contract, from there to a change and then to the approval route of that
 * change.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { WorkFlowInfos } from '../../src/components/scheduleList/service'
import type { PagedResult, ResponseObject } from '../envelope'
import { type SampleServer, samplePassword, startServer } from '../start'

let server: SampleServer

// Port 0 lets the system pick a free port, which is why requests take their address from
// `server.url`.
beforeAll(async () => { server = await startServer({ port: 0 }) })
afterAll(() => server.close())

async function post<T>(action: string, fields: object) {
  const response = await fetch(`${server.url}/${action}`, { method: 'POST', body: JSON.stringify(fields) })
  return await response.json() as ResponseObject & { PostContent: T }
}

async function signIn(UserName: string) {
  const PostContent = { UserName, Password: samplePassword }
  // The login answer carries the token in `Msg`; the returned function sends it along as `Token`.
  const { Msg: Token } = await post('MORV.Api.Login/Account/VENAPPLogin', { PostContent })
  return <T>(action: string, content?: unknown) =>
    post<T>(`MORV.Api.Admin/${action}`, { Token, PostContent: content, PageNumber: 1, PageSize: 50 })
}

it('lets whoever started an approval replace people who have not decided, by somebody new', async () => {
  const [starter, owner] = await Promise.all([signIn('13800000003'), signIn('13800000001')])
  const { PostContent: [project] } = await starter<{ ProID: string }[]>('Project/GetAuthorityProjectList')
  const { PostContent: { Items: [contract] } } = await starter<PagedResult<{ IncContractID: string }>>(
    'CommonIncContract/GetPageByOrgTypeCostSynergy', { ProjectID: project!.ProID })
  const { PostContent: { Items: [change] } } = await starter<PagedResult<{ EngineeringContactID: string }>>(
    'EngineeringContact/GetOutputPaymentEngineeringContactPage', contract)
  const route = async () =>
    (await starter<WorkFlowInfos>('WorkFlow/GetCommonInfos', change!.EngineeringContactID)).PostContent

  const { WorkFlow, RouteLogList } = await route()
  // Relies on sample data in which the second step is decided and the third is still open.
  const [first, decided, next] = RouteLogList!
  const { PostContent: { Items: [somebody] } } = await starter<PagedResult<{ AccountID: string }>>(
    'Account/GetPageAccount', { username: '何静' })
  const replace = async (ask: typeof starter, NodeID: string, AccountID: string) =>
    (await ask('WorkFlow/UpdateWorkFlowNode', { FlowID: WorkFlow!.FlowID, NodeID, AccountID })).State

  // The calls run one after another: somebody who isn't the starter, a decided step, a person who
  // is already in the route, and last the valid request. A refusal answers with `State` 2, success
  // with 1.
  expect([
    await replace(owner, next!.NodeID, somebody!.AccountID),
    await replace(starter, decided!.NodeID, somebody!.AccountID),
    await replace(starter, next!.NodeID, first!.AccountID),
    await replace(starter, next!.NodeID, somebody!.AccountID),
  ]).toEqual([2, 2, 2, 1])
  // Reads the route again, so that the stored step is checked and not only the answer.
  expect((await route()).RouteLogList!.at(-1)).toMatchObject({ AccountName: '何静', OrgName: '滨江澜庭项目部' })
})
