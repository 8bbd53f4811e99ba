import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { PagedResult } from '../server/envelope'
import type { SampleServer } from '../server/start'
import type { ChangeNoticeModel } from '../src/services/changeOrders/records'
import type { SettlementModel } from '../src/services/contractSettlements/records'
import type { PilingApplyModel } from '../src/services/pilingApply/records'
import type { CommonInfos } from '../src/services/workflow/records'
import { breakNetwork } from './support/brokenLine'
import { DocumentUser } from './support/documents'
import { type Participant, signInParticipant } from './support/requests'
import { startSite, TestPhone } from './support/site'

const PEOPLE = ['13800000003', '13800000002', '13800000001']
const [DRAFT, SUBMITTED] = [1, 2]
const [APPROVE, REJECT] = [2, 3]
/** As "yyyy-MM-dd", in the time zone of the test phones. */
const TODAY = new Date().toLocaleDateString('sv', { timeZone: 'Asia/Shanghai' })

let server: SampleServer
let phones: [contractor: DocumentUser, supervisor: DocumentUser, owner: DocumentUser]
let people: [contractor: Participant, supervisor: Participant, owner: Participant]

beforeAll(async () => {
  server = await startSite()
  phones = (await Promise.all(
    PEOPLE.map(async (number) => new DocumentUser(await TestPhone.signedIn(server, number))),
  )) as typeof phones
  people = (await Promise.all(PEOPLE.map((number) => signInParticipant(server.url, number)))) as typeof people
})

afterAll(async () => {
  await Promise.all(phones.map(({ phone }) => phone.close()))
  await server.close()
})

const ask = async <Content>(action: string, content: unknown) =>
  (await people[0].ask<Content>(action, content)).PostContent

/** Reads the contractor's waiting documents of one type, and returns the first that fits. Throws if none does. */
async function returned<Model>(type: number, action: string, fits: (model: Model) => boolean): Promise<Model> {
  const waiting = await ask<PagedResult<{ BusinessType: number; BusinessTableID: string }>>(
    'WorkFlow/GetWorkFlowPage',
    { Type: 1 },
  )
  for (const { BusinessType, BusinessTableID } of waiting.Items) {
    const model = BusinessType === type && (await ask<Model>(action, BusinessTableID))
    if (model && fits(model)) return model
  }
  throw new Error(`no document of type ${type}`)
}

const WorkFlowModel = () => ({
  WorkFlowNodeList: people.map(({ node }) => node),
  RtAccountList: [],
  ImageList: [],
  FileItemList: [],
})

const TAXES = [{ TaxCategoryName: '建筑服务', TaxRate: 0.09, AssessAmountTax: 100, AssessAmount: 91 }]

/** Creates a settlement like one that the contractor has. */
async function createSettlement(fields: object = { DeclareTime: TODAY, Status: SUBMITTED }) {
  const { ContractSettlementModel: settlement } = await returned<SettlementModel>(
    5,
    'ContractSettlement/Get',
    ({ ContractSettlementModel: { ProName } }) => ProName === '滨江澜庭',
  )
  return ask<string>('ContractSettlement/Create', {
    ContractSettlementModel: { ...settlement, ContractSettlementID: undefined, ...fields },
    TaxDetailList: TAXES,
    WorkFlowModel: WorkFlowModel(),
  })
}

async function decide(person: Participant, id: string, Status: number, place = 0) {
  const { WorkFlow, WorkFlowNodeList } = await ask<CommonInfos>('WorkFlow/GetCommonInfos', id)
  const { NodeID } = WorkFlowNodeList![place]!
  await person.ask('WorkFlow/UpdateWorkFlow', { FlowID: WorkFlow!.FlowID, Status, Desciption: '', NodeID })
}

it('an author who corrects a document that was rejected meanwhile is told to submit it anew, and his text is stored', async () => {
  const [contractor] = phones
  const id = await createSettlement({ DeclaredAmount: 100, Status: DRAFT })
  const form = await contractor.open(`contractSettlementAdd?ID=${id}`)
  const mend = breakNetwork(server, { action: 'ContractSettlement/Update', after: true })
  await contractor.tapTitleButton('提交')
  await contractor.phone.waitForToast('网络错误')
  mend()
  await decide(people[1], id, REJECT)
  await contractor.type(form, '申报说明', '已补充签证单')
  await contractor.tapTitleButton('提交')
  await contractor.phone.waitForToast(/陈立群已于.*审批不通过，内容已保存，请打开单据重新发起/)
  const { ContractSettlementModel: now } = await ask<SettlementModel>('ContractSettlement/Get', id)
  expect(now.DeclareExplain).toBe('已补充签证单')
})

/** Submits a change notice like one that waits for the contractor. */
async function createNotice(ChangeName = '屋面防水') {
  const { Contact: notice } = await returned<ChangeNoticeModel>(
    1,
    'EngineeringContact/GetEngineeringContactModel',
    ({ Contact }) => Contact.ProName === '滨江澜庭',
  )
  return ask<string>('EngineeringContact/Create', {
    EngineeringContactModel: {
      ...notice,
      ChangeName,
      EngineeringContactID: undefined,
      ChangeNo: undefined,
      Status: SUBMITTED,
    },
    TaxDetailList: TAXES,
    WorkFlowModel: WorkFlowModel(),
  })
}

it("an instruction that the owner is typing survives another user's approval, and a press of back", async () => {
  const owner = phones[2]
  const id = await createNotice()
  await decide(people[1], id, APPROVE)
  const page = await owner.open(`projectContactDetail?ID=${id}`)
  const words = page.getByPlaceholder('指令内容')
  await words.fill('加高后重做防水收头')
  // The server tells steps apart by their time in whole seconds, so that the next one must come a second later.
  await owner.phone.page.waitForTimeout(1000)
  await decide(people[2], id, REJECT, 1)
  await decide(people[1], id, APPROVE)
  await page.getByRole('button', { name: '审批通过', exact: true }).click()
  await owner.phone.waitForToast(/陈立群已于.*审批通过，请先核对单据/)
  await expect.poll(() => page.locator('.foot-bar button').count()).toBe(2)
  expect(await words.inputValue()).toBe('加高后重做防水收头')
  // Waits until the loading layer has gone: it would take the press of back.
  await owner.page('projectContactDetail')
  await owner.phone.goBack()
  await owner.answerDialog('继续编辑')
  await owner.page('projectContactDetail')
  expect(await words.inputValue()).toBe('加高后重做防水收头')
})

/** Returns the id of the project's declaration on which only its author has acted. */
async function findSubmittedDeclaration(project: string) {
  const { ProID: ProjectID } = (
    await ask<{ ProID: string; ProName: string }[]>('Project/GetAuthorityProjectList', null)
  ).find(({ ProName }) => ProName === project)!
  const { Items } = await ask<PagedResult<PilingApplyModel>>('PilingApply/GetPageAuthority', {
    ProjectID,
    Status: SUBMITTED,
  })
  return Items.find(({ PilingApplyNo }) => PilingApplyNo === 'ZJ-2026-025')!.PilingApplyID!
}

it('an approver whose declaration is withdrawn while he writes his opinion is told so, and can no longer approve it', async () => {
  const [contractor, supervisor] = phones
  const ID = await findSubmittedDeclaration('滨江澜庭')
  const [own, shown] = await Promise.all(
    [contractor, supervisor].map((each) => each.open(`pilingApplyDetail?ID=${ID}`)),
  )
  await shown!.getByRole('button', { name: '审批通过', exact: true }).click()
  const opinion = await supervisor.page('communicate')
  await own!.getByRole('button', { name: '撤回' }).click()
  await contractor.answerDialog('确定')
  await contractor.phone.waitForToast('撤回成功')
  await opinion.getByRole('button', { name: '提交' }).click()
  await supervisor.phone.waitForToast('高建军已撤回单据')
  await supervisor.page('pilingApplyDetail')
  await expect.poll(() => shown!.locator('.foot-bar button').count()).toBe(0)
})

it('an author who withdraws a declaration that was approved meanwhile is told so, and the approval stays', async () => {
  const [contractor] = phones
  const ID = await findSubmittedDeclaration('湖畔中心')
  const own = await contractor.open(`pilingApplyDetail?ID=${ID}`)
  const withdraw = own.getByRole('button', { name: '撤回' })
  await withdraw.waitFor()
  await decide(people[1], ID, APPROVE)
  await withdraw.click()
  await contractor.answerDialog('确定')
  await contractor.phone.waitForToast(/陈立群已于.*审批通过/)
  await withdraw.waitFor({ state: 'detached' })
  await own.getByText('审批通过').waitFor()
  const { RouteLogList } = await ask<CommonInfos>('WorkFlow/GetCommonInfos', ID)
  expect(RouteLogList!.map(({ Status }) => Status)).toEqual([5, 2, 1])
})

it('a rejected settlement shows its new status in the list, which keeps its filters', async () => {
  await createSettlement()
  const supervisor = phones[1]
  const list = await supervisor.open('contractSettlementIndex')
  await supervisor.filterByToday(list)
  await supervisor.rows(list, '项目现场确认中').click()
  await supervisor.decide('contractSettlementDetail', '审批不通过', '高建军')
  await supervisor.goBack('contractSettlementIndex')
  await supervisor.rows(list, '审批不通过').waitFor()
  expect(await list.locator('.filter-bar .set').count()).toBe(1)
})

it('a document leaves the waiting ones of an approver who was replaced while he wrote his opinion', async () => {
  const id = await createSettlement()
  const supervisor = phones[1]
  const shown = await supervisor.openWaiting('施工总承包合同', 'contractSettlementDetail')
  await shown.getByRole('button', { name: '审批通过', exact: true }).click()
  const opinion = await supervisor.page('communicate')
  const { WorkFlow, WorkFlowNodeList } = await ask<CommonInfos>('WorkFlow/GetCommonInfos', id)
  const { node } = await signInParticipant(server.url, '13800000006')
  await ask('WorkFlow/UpdateWorkFlowNode', { ...WorkFlow, ...node, NodeID: WorkFlowNodeList![1]!.NodeID })
  await opinion.getByRole('button', { name: '提交' }).click()
  await supervisor.phone.waitForToast('当前不是您的审批环节')
  // Until the form is free again, going back asks a question.
  await opinion.locator('.fields:not([inert])').waitFor()
  await supervisor.goBack('#/contractSettlementDetail')
  await supervisor.goBack('businessApproval')
  const list = await supervisor.page('businessApproval')
  await supervisor.rows(list, '施工总承包合同').waitFor({ state: 'detached' })
})

const readScrollTop = (list: Frame) => list.evaluate(() => document.querySelector('.scroll-view')!.scrollTop)

/** Opens the list of today's settlements, and scrolls to the settlement on its second page. */
async function scrollTo(user: DocumentUser, name: string) {
  const list = await user.open('contractSettlementIndex')
  await user.filterByToday(list)
  await list.getByRole('button', { name: '加载更多' }).click()
  await user.rows(list, name).scrollIntoViewIfNeeded()
  return { list, position: await readScrollTop(list) }
}

async function openNotification({ phone }: DocumentUser, title: string) {
  await phone.page.evaluate(() => {
    document.adoptedStyleSheets = []
  })
  await phone.page.getByRole('button', { name: title }).last().click()
}

it('who decides on a document from its notification finds the list where he left it, and so does the author who reads of it', async () => {
  const PAGE = 'contractSettlementDetail'
  const ids = []
  for (let number = 10; number < 28; number++)
    ids.push(await createSettlement({ DeclareTime: TODAY, Status: SUBMITTED, ContractName: `合同${number}` }))
  const [author, approver] = phones
  const lists = await Promise.all([author, approver].map((user) => scrollTo(user, '合同12')))

  server.push({ to: PEOPLE[1]!, Code: 12, Type: 5, ID: ids[2], Title: '合同12待审批' })
  await openNotification(approver, '合同12待审批')
  await (await approver.page(PAGE)).getByRole('button', { name: '审批不通过', exact: true }).click()
  const opinion = await approver.page('communicate')
  await approver.pick(opinion, '选择驳回节点', '高建军')
  await opinion.getByRole('button', { name: '提交' }).click()
  await approver.page(PAGE)
  await approver.goBack('contractSettlementIndex')

  await openNotification(author, '单据被驳回')
  await author.page(PAGE)
  await author.goBack('contractSettlementIndex')
  for (const [place, { list, position }] of lists.entries()) {
    await phones[place]!.rows(list, '合同12').filter({ hasText: '审批不通过' }).waitFor()
    expect(await readScrollTop(list)).toBe(position)
  }
})

it('a list keeps its place after an approver has learnt that a document on it has moved on', async () => {
  const ids: Record<string, string> = {}
  for (let number = 10; number < 22; number++) ids[`变更${number}`] = await createNotice(`变更${number}`)
  const supervisor = phones[1]
  const list = await supervisor.open('visaIndex')
  const [name] = /变更\d+/.exec(await supervisor.rows(list, '变更').nth(8).innerText())!
  await supervisor.rows(list, name).scrollIntoViewIfNeeded()
  const position = await readScrollTop(list)
  expect(position).toBeGreaterThan(0)
  await supervisor.rows(list, name).tap()
  const approve = (await supervisor.page('projectContactDetail')).getByRole('button', { name: '审批通过', exact: true })
  await approve.waitFor()
  await decide(people[1], ids[name]!, REJECT)
  await approve.tap()
  await supervisor.phone.waitForToast(/陈立群已于.*审批不通过，请先核对单据/)
  await approve.waitFor({ state: 'detached' })
  await supervisor.goBack('visaIndex')
  await supervisor.rows(list, name).filter({ hasText: '审批不通过' }).waitFor()
  expect(await readScrollTop(list)).toBe(position)
})

it('an approver who decides while the author chooses another person for his step keeps it', async () => {
  const [contractor] = phones
  const id = await createSettlement()
  const own = await contractor.open(`contractSettlementDetail?ID=${id}`)
  await own.getByRole('button', { name: '替换责任人 陈立群' }).click()
  const picker = await contractor.page('onlinePeopleSelect')
  await decide(people[1], id, APPROVE)
  await picker.getByText('何静', { exact: true }).click()
  await contractor.phone.waitForToast(/陈立群已于.*审批通过/)
  await own.getByText('审批通过').waitFor()
  const { WorkFlowNodeList } = await ask<CommonInfos>('WorkFlow/GetCommonInfos', id)
  expect(WorkFlowNodeList!.map(({ AccountName }) => AccountName)).toEqual(['高建军', '陈立群', '周敏'])
})

it('an approver whose successor has decided reads so, and sees him among the steps', async () => {
  const id = await createNotice()
  const supervisor = phones[1]
  const page = await supervisor.open(`projectContactDetail?ID=${id}`)
  await supervisor.rows(page, '陈立群').waitFor()
  const successor = await signInParticipant(server.url, '13800000006')
  const { WorkFlow, WorkFlowNodeList } = await ask<CommonInfos>('WorkFlow/GetCommonInfos', id)
  await ask('WorkFlow/UpdateWorkFlowNode', { ...WorkFlow, ...successor.node, NodeID: WorkFlowNodeList![1]!.NodeID })
  await decide(successor, id, APPROVE)
  await page.getByRole('button', { name: '审批通过', exact: true }).click()
  await supervisor.phone.waitForToast(/林远已于.*审批通过，请先核对单据/)
  await supervisor.rows(page, '林远').waitFor()
})
