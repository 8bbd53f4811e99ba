import { afterAll, beforeAll, expect, it } from 'vitest'
import type {
  CompletionBillLine,
  ChangeCompletionModel,
  ChangeNoticeRequest,
  ChangeNoticeModel,
  SynergyCommand,
} from '../../../src/services/changeOrders/records'
import type { CommonInfos, ApprovalFlowNode } from '../../../src/services/workflow/records'
import { approvalStateForUser } from '../../../src/services/workflow/turn'
import { type Participant, signInParticipant } from '../../../tests/support/requests'
import type { PagedResult } from '../../envelope'
import { type SampleServer, startServer } from '../../start'
import { countOverdueDays } from './flows'

let server: SampleServer
let builder: Participant
let supervisor: Participant
let owner: Participant
let office: Participant
let contract: { IncContractID: string; ContractName: string }
let ProID: string

beforeAll(async () => {
  server = await startServer({ port: 0 })
  const signIn = (number: string) => signInParticipant(server.url, number)
  ;[builder, supervisor, owner, office] = await Promise.all([
    signIn('13800000003'),
    signIn('13800000002'),
    signIn('13800000001'),
    signIn('13800000006'),
  ])
  const projects = await builder.ask<{ ProID: string }[]>('Project/GetAuthorityProjectList')
  ProID = projects.PostContent[0]!.ProID
  const contracts = await builder.ask<PagedResult<typeof contract>>('CommonIncContract/GetPageByOrgTypeCostSynergy', {
    ProjectID: ProID,
  })
  contract = contracts.PostContent.Items[0]!
})
afterAll(() => server.close())

const model = async (id: string) =>
  (await builder.ask<ChangeNoticeModel>('EngineeringContact/GetEngineeringContactModel', id)).PostContent

/** Saves a notice. Returns the response's state and the notice's id. */
async function save(
  ChangeName: string,
  Status: number,
  nodes: ApprovalFlowNode[],
  EngineeringContactID?: string,
  person = builder,
  saveLocalTime?: string,
  RtAccountList: ApprovalFlowNode[] = [],
) {
  const EngineeringContactModel = { ChangeName, ChangeType: 1, ProID, ...contract, Status, EngineeringContactID }
  const WorkFlowModel = { WorkFlowNodeList: nodes, RtAccountList, ImageList: [], FileItemList: [] }
  const body = { EngineeringContactModel, TaxDetailList: [], WorkFlowModel } as unknown as ChangeNoticeRequest
  const { State, PostContent } = await person.ask<string>('EngineeringContact/Create', body, { saveLocalTime })
  return { State, id: PostContent }
}

/**
 * Decides about a document as this person. Returns the response's state, the document's status, and the name of the
 * user whose turn comes next.
 */
async function decide(id: string, person: Participant, Status: number, NodeID?: string, saveLocalTime?: string) {
  const { FlowID } = (await model(id)).CommonInfos!.WorkFlow!
  const { State } = await person.ask(
    'WorkFlow/UpdateWorkFlow',
    { FlowID, Status: String(Status), Desciption: null, NodeID },
    { saveLocalTime },
  )
  const { Contact, CommonInfos: infos } = await model(id)
  const holder = [builder, supervisor, owner, office].find(
    ({ node }) => node.AccountID === infos!.WorkFlow!.CurrentAccountID,
  )
  return [State, Contact.Status, holder?.node.AccountName ?? '']
}
const nameOf = ({ node }: Participant) => node.AccountName

it("a document passes from its author over the people on site to the owner's office, and back when it is rejected", async () => {
  const route = [builder, supervisor, owner].map(({ node }) => node)
  const { id } = await save('雨水管改道', 1, route)
  expect((await save('雨水管改道', 1, route, id, owner)).State).toBe(2)
  const nodes = (await model(id)).CommonInfos!.WorkFlowNodeList!
  await save('雨水管改道', 2, nodes, id)

  expect(await decide(id, owner, 2)).toEqual([2, 2, nameOf(supervisor)])
  expect(await decide(id, supervisor, 3, nodes[2]!.NodeID)).toEqual([2, 2, nameOf(supervisor)])
  expect(await decide(id, supervisor, 3, nodes[0]!.NodeID)).toEqual([1, 5, nameOf(builder)])
  expect((await save('雨水管改道（二次）', 2, route, id)).State).toBe(2)
  expect((await save('雨水管改道（二次）', 2, [], id)).State).toBe(1)
  expect((await model(id)).Contact).toMatchObject({ ChangeName: '雨水管改道（二次）', Status: 5 })
  expect(await decide(id, builder, 5)).toEqual([1, 2, nameOf(supervisor)])
  expect(await decide(id, supervisor, 2)).toEqual([1, 2, nameOf(owner)])
  expect(await decide(id, owner, 3, nodes[1]!.NodeID)).toEqual([1, 2, nameOf(supervisor)])
  expect(await decide(id, supervisor, 2)).toEqual([1, 2, nameOf(owner)])
  expect(await decide(id, owner, 2)).toEqual([1, 3, nameOf(office)])
  expect(await decide(id, office, 2)).toEqual([1, 4, ''])

  const { RouteLogList } = (await model(id)).CommonInfos!
  expect(RouteLogList!.map(({ Status }) => Status)).toEqual([5, 3, 5, 2, 3, 2, 2, 2])
  const orders = await builder.ask<{ ContractName: string }[]>('SynergyCommand/List', { EngineeringContactID: id })
  expect(orders.PostContent).toMatchObject([{ ContractName: contract.ContractName }])
})

it("the owner's office can send a document back to everybody on its route, and that person then decides again", async () => {
  const route = [builder, supervisor, owner]
  const { id } = await save(
    '地库坡道',
    2,
    route.map(({ node }) => node),
  )
  await decide(id, supervisor, 2)
  await decide(id, owner, 2)
  const { Contact, CommonInfos: infos } = await model(id)
  const { routeList } = approvalStateForUser(infos, Contact.Status!, office.node.AccountID)
  expect(routeList.map(({ AccountName }) => AccountName)).toEqual(route.map(nameOf))
  expect(await decide(id, office, 3, routeList[1]!.NodeID)).toEqual([1, 2, nameOf(supervisor)])
  expect((await model(id)).CommonInfos!.WorkFlowNodeList).toHaveLength(route.length)
  expect(await decide(id, supervisor, 2)).toEqual([1, 2, nameOf(owner)])
})

it('a submitted document that is sent again with changes keeps its id and takes them, until another person has acted', async () => {
  const route = [builder, supervisor].map(({ node }) => node)
  const again = (name: string) => save(name, 2, route, undefined, builder, 'same')
  const { id } = await again('外窗型材')
  expect((await again('外窗型材加厚')).id).toBe(id)
  expect((await model(id)).Contact).toMatchObject({ ChangeName: '外窗型材加厚', Status: 2 })
  // The first request has submitted the document, so it can't become a draft again.
  expect((await save('外窗型材', 1, route, undefined, builder, 'same')).State).toBe(2)
  await decide(id, supervisor, 2)
  expect([await again('外窗型材加厚'), await again('外窗型材减薄')]).toMatchObject([{ State: 1, id }, { State: 2 }])
  expect((await model(id)).Contact.ChangeName).toBe('外窗型材加厚')
})

it('a document that is sent again after a lost response takes another route, and changes after it was sent back', async () => {
  const [first, second] = [supervisor, owner].map(({ node }) => [builder.node, node])
  const { id } = await save('女儿墙压顶', 2, first!, undefined, builder, 'route')
  await save('女儿墙压顶', 2, second!, undefined, builder, 'route')
  const { WorkFlow, WorkFlowNodeList, RouteLogList } = (await model(id)).CommonInfos!
  expect([WorkFlow!.CurrentAccountID, RouteLogList!.length]).toEqual([owner.node.AccountID, 2])

  await decide(id, owner, 3, WorkFlowNodeList![0]!.NodeID)
  // The form of the first request is still open, and its author sends it once more.
  expect(await save('女儿墙压顶加高', 2, second!, undefined, builder, 'route')).toEqual({ State: 1, id })
  const returned = await model(id)
  expect([returned.Contact.ChangeName, returned.Contact.Status, returned.CommonInfos!.RouteLogList!.length]).toEqual([
    '女儿墙压顶加高',
    5,
    3,
  ])
  const edit = (name: string) => save(name, 2, [], id, builder, 'edit')
  expect([await edit('女儿墙压顶加宽'), await edit('女儿墙压顶加厚')]).toMatchObject([{ State: 1 }, { State: 1 }])
  expect((await model(id)).Contact).toMatchObject({ ChangeName: '女儿墙压顶加厚', Status: 5 })
})

it('a decision that is sent again takes another opinion or another person to return to, until another person has acted', async () => {
  const { id } = await save(
    '窗井盖板',
    2,
    [builder, supervisor, owner].map(({ node }) => node),
  )
  const { FlowID } = (await model(id)).CommonInfos!.WorkFlow!
  const [author, checker] = (await model(id)).CommonInfos!.WorkFlowNodeList!
  const say = async (person: Participant, Status: number, Desciption: string, NodeID?: string) =>
    (
      await person.ask(
        'WorkFlow/UpdateWorkFlow',
        { FlowID, Status, Desciption, NodeID },
        { saveLocalTime: `${Status}` },
      )
    ).State
  expect([await say(supervisor, 2, '同意'), await say(supervisor, 2, '同意，注意排水')]).toEqual([1, 1])
  expect([await say(owner, 3, '坡度不对', checker!.NodeID), await say(owner, 3, '坡度不对', author!.NodeID)]).toEqual([
    1, 1,
  ])
  expect(await say(supervisor, 2, '不同意')).toBe(2)
  const { RouteLogList, WorkFlow } = (await model(id)).CommonInfos!
  expect(RouteLogList!.slice(0, 3).map(({ Desciption }) => Desciption)).toEqual(['', '同意，注意排水', '坡度不对'])
  expect([WorkFlow!.CurrentAccountID, (await model(id)).Contact.Status]).toEqual([builder.node.AccountID, 5])
})

it('a decision that is sent twice counts once', async () => {
  const { id } = await save(
    '空调机位百叶',
    2,
    [builder, supervisor].map(({ node }) => node),
  )
  const before = await decide(id, supervisor, 2, undefined, 'a')
  expect([before, await decide(id, supervisor, 2, undefined, 'a')]).toEqual([
    [1, 3, nameOf(office)],
    [1, 3, nameOf(office)],
  ])
})

it('the person whose turn it is changes attachments, but not after his approval or through another document', async () => {
  const route = [builder, supervisor, owner].map(({ node }) => node)
  const [{ id }, { id: other }] = [await save('屋面检修口', 2, route), await save('屋面爬梯', 2, route)]
  const change = async (of: string, { ask }: Participant, item: object, saveLocalTime?: string) => {
    const { FlowID } = (await model(of)).CommonInfos!.WorkFlow!
    return (await ask('WorkFlow/UpdateCommonInfo', { FlowID, FileItemList: [item] }, { saveLocalTime })).State
  }
  const files = async () => (await model(id)).CommonInfos!.FileItemList!
  const file = { FileName: '意见.pdf', FileUrl: 'a.pdf', FileItemID: 'b' }
  expect([
    await change(id, builder, file),
    await change(id, supervisor, file, 'opinion'),
    await change(id, supervisor, file, 'opinion'),
  ]).toEqual([2, 1, 1])
  const removed = { ...(await files())[0]!, IsDeleted: 1 }
  await decide(id, supervisor, 2)
  expect([await change(id, supervisor, removed), await change(other, supervisor, removed)]).toEqual([2, 2])
  expect(await files()).toMatchObject([{ FileName: '意见.pdf' }])
})

it('the author of an approval replaces the person whose turn it is, and another user can not', async () => {
  const { id } = await save(
    '入户门槛石',
    2,
    [builder, supervisor, owner].map(({ node }) => node),
  )
  await decide(id, supervisor, 2)
  const infos = async () => (await builder.ask<CommonInfos>('WorkFlow/GetCommonInfos', id)).PostContent
  const { WorkFlow, WorkFlowNodeList } = await infos()
  const { NodeID } = WorkFlowNodeList![2]!
  const {
    PostContent: {
      Items: [somebody],
    },
  } = await builder.ask<PagedResult<{ AccountID: string }>>('Account/GetPageAccount', { username: '何静' })
  const change = { FlowID: WorkFlow!.FlowID, NodeID, AccountID: somebody!.AccountID }
  const replace = async ({ ask }: Participant) => (await ask('WorkFlow/UpdateWorkFlowNode', change)).State

  expect([await replace(owner), await replace(builder)]).toEqual([2, 1])
  const { RouteLogList, WorkFlow: flow } = await infos()
  expect(RouteLogList!.at(-1)).toMatchObject({ AccountName: '何静', OrgName: '滨江澜庭项目部' })
  expect(flow!.CurrentAccountID).toBe(somebody!.AccountID)
})

it('a document is listed as to do, done or copied for the people whom it concerns', async () => {
  const { id } = await save(
    '电梯机房降温',
    2,
    [builder, supervisor].map(({ node }) => node),
    undefined,
    builder,
    undefined,
    [owner.node],
  )
  const people = [builder, supervisor, owner, office]
  const tabs = async () =>
    (
      await Promise.all(
        people.flatMap((person, place) =>
          [1, 2, 3].map(async (Type) => {
            const {
              PostContent: { Items },
            } = await person.ask<PagedResult<{ BusinessTableID: string }>>('WorkFlow/GetWorkFlowPage', { Type })
            return Items.some(({ BusinessTableID }) => BusinessTableID === id) ? `${place}${Type}` : ''
          }),
        ),
      )
    )
      .filter(Boolean)
      .join(' ')

  expect(await tabs()).toBe('02 11 23')
  await decide(id, supervisor, 2)
  expect(await tabs()).toBe('02 12 23 31')
  await decide(id, office, 2)
  expect(await tabs()).toBe('02 12 23 32')
})

it('an order is billed once, at the quantities that the owner has verified', async () => {
  const notice = await save(
    '屋面变形缝盖板',
    2,
    [builder, supervisor].map(({ node }) => node),
  )
  await decide(notice.id, supervisor, 2)
  await decide(notice.id, office, 2)
  const {
    PostContent: [order],
  } = await builder.ask<SynergyCommand[]>('SynergyCommand/List', { EngineeringContactID: notice.id })
  const CompleteItemList = [
    [12.345, 86.5],
    [3.2, 150.25],
    [-1.25, 42.4],
  ].map(([EntryNumber, UnitPrice]) => ({ Content: '盖板', UnitName: 'm', EntryNumber, UnitPrice, ReceiptNumber: null }))
  const complete = (Status: number) =>
    builder.ask<string>('EngineeringComplete/Create', {
      CompleteModel: {
        EngineeringContactID: notice.id,
        SynergyCommandID: order!.SynergyCommandID,
        ChangeType: 1,
        ProID,
        Status,
      },
      CompleteItemList,
      WorkFlowModel: { WorkFlowNodeList: [builder.node, owner.node] },
    })
  const { PostContent: id } = await complete(2)
  expect([(await complete(1)).State, (await complete(2)).State]).toEqual([1, 2])

  const read = async () =>
    (await owner.ask<ChangeCompletionModel>('EngineeringComplete/GetEngineeringCompleteModel', id)).PostContent
  const { CompleteModel, ItemList } = await read()
  const verify = (person: Participant, count: (line: CompletionBillLine, place: number) => unknown, seen = ItemList!) =>
    person.ask('EngineeringComplete/Update', {
      CompleteModel: { ...CompleteModel, DeclaredAmount: 1 },
      WorkFlowModel: {},
      CompleteItemList: seen.map((line, place) => ({ ...line, ReceiptNumber: count(line, place) })),
    })
  const answers = [
    await verify(supervisor, (line) => line.EntryNumber),
    await verify(owner, (line) => Number(line.EntryNumber) + 1),
    await verify(
      owner,
      (line) => line.EntryNumber,
      ItemList!.map((line) => ({ ...line, EntryNumber: 1 })),
    ),
    await verify(
      owner,
      (line) => line.EntryNumber,
      ItemList!.map((line) => ({ ...line, UnitPrice: 1 })),
    ),
    await verify(owner, (line, place) => (place === 1 ? 0 : line.EntryNumber)),
  ]
  expect(answers.map(({ State }) => State)).toEqual([2, 2, 2, 2, 1])
  expect((await read()).CompleteModel).toMatchObject({ ConfirmAmount: 1014.8425 })
  expect((await read()).CompleteModel.DeclaredAmount).not.toBe(1)

  const verifiedLines = (await read()).ItemList!
  const { WorkFlow, WorkFlowNodeList: nodes } = (await read()).CommonInfos!
  await owner.ask('WorkFlow/UpdateWorkFlow', {
    FlowID: WorkFlow!.FlowID,
    Status: '3',
    Desciption: null,
    NodeID: nodes![0]!.NodeID,
  })
  await builder.ask('EngineeringComplete/Update', {
    CompleteModel,
    WorkFlowModel: {},
    CompleteItemList: verifiedLines.map((line, place) => ({ ...line, ...(place === 0 && { UnitPrice: 8650 }) })),
  })
  const changed = await read()
  expect(changed.CompleteModel.ConfirmAmount).toBe(0)
  expect(changed.ItemList!.map(({ ReceiptNumber }) => ReceiptNumber)).toEqual([null, 0, -1.25])
})

it.each([
  ['2026/12/18 10:00:00', 3, 1, '2026/12/21 10:00:00', 0],
  ['2026/12/18 10:00:00', 3, 1, '2026/12/21 10:00:01', 1],
  // The turn begins on a Friday, so Monday to Wednesday are its three working days.
  ['2026/12/18 10:00:00', 3, 2, '2026/12/23 23:59:59', 0],
  ['2026/12/18 10:00:00', 3, 2, '2026/12/24 00:00:00', 1],
  ['2026/12/18 10:00:00', undefined, 1, '2027/12/21 10:00:00', 0],
])(
  'a turn that began at %s and may last %s days (kind %s) is overdue at %s by %s days',
  (since, Deadline, WorkDayEnum, now, days) => {
    expect(
      countOverdueDays(
        since,
        { Deadline, WorkDayEnum },
        Date.parse(`${now.replaceAll('/', '-').replace(' ', 'T')}+08:00`),
      ),
    ).toBe(days)
  },
)

it('lists of approvals leave out void documents, and their pages are still full', async () => {
  for (const person of [builder, supervisor, owner, office]) {
    for (const Type of [1, 2, 3]) {
      const {
        PostContent: { Items, TotalItems },
      } = await person.ask<PagedResult<object>>('WorkFlow/GetWorkFlowPage', { Type }, { PageSize: 10 })
      expect(Items).toHaveLength(Math.min(10, TotalItems))
    }
  }
})
