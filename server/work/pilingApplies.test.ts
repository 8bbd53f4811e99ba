import { beforeAll, expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import type {
  PilingApplyBody,
  PilingApplyDetail,
  PilingApplyModel,
  PilingApplyResponse,
} from '../../src/services/pilingApply/records'
import type { CommonInfos } from '../../src/services/workflow/records'
import type { PagedResult } from '../envelope'
import { accounts } from '../company/records'
import { startOfDay, timeWithSlashes } from '../times'
import { incContracts, type StoredContract } from './contracts'
import { createPileModels, piles } from './piles'
import { userTasks } from './tasks'
import { findApprovalFlow } from './workflow/flows'

const REFUSED = 2
let company: SampleCompany
let contract: StoredContract
let send: ReturnType<SampleCompany['sender']>
let workflow: typeof send

beforeAll(async () => {
  company = await SampleCompany.create()
  contract = company.store.table(incContracts).where({ ProID: company.project.ProID, IsPiling: true })[0]!
  ;[send, workflow] = [company.sender('PilingApply'), company.sender('WorkFlow')]
})

const DAYS = {
  JobStartDate: `${timeWithSlashes(startOfDay(Date.now(), { days: -11 })).slice(0, 10)} 00:00:00`,
  JobEndDate: `${timeWithSlashes().slice(0, 10)} 23:59:59`,
}

async function response(wish: object): Promise<PilingApplyResponse> {
  return (await send<PilingApplyResponse>(CONTRACTOR, 'GetPilingApplyCurrentResponse', wish)).PostContent
}
const numbersOf = ({ PilingAcceptanceList }: PilingApplyResponse) =>
  PilingAcceptanceList!.map(({ PilingNo }) => PilingNo)
const undeclared = () =>
  response({
    IncContractID: contract.IncContractID,
    PilingAcceptanceStatus: 1,
    PilingAcceptanceUpdateTimeStart: DAYS.JobStartDate,
    PilingAcceptanceUpdateTimeEnd: DAYS.JobEndDate,
  })
const stored = (PilingApplyID: string, PilingAcceptanceStatus = 1) =>
  response({ PilingApplyID, PilingAcceptanceStatus })

const nodeOf = (Mobile: string) => {
  const { ID, UserName } = company.store.table(accounts).where({ Mobile })[0]!
  return { AccountID: ID, AccountName: UserName }
}
const valueOf = (PilingAcceptanceID: string) =>
  ({
    PilingAcceptanceID,
    ParameterExtID: 'length',
    ParameterExtName: '桩长',
    ParameterExtValue: '17.5',
  }) as PilingApplyDetail

/** Saves a declaration of the piles with these numbers. `model` can set other fields, such as a wrong contract. */
function save(
  Status: number,
  pileNumbers: string[],
  model: Partial<PilingApplyModel> = {},
  key?: string,
  more: Partial<PilingApplyBody> = {},
) {
  const { IncContractID, ContractName, PartyBID, PartyBName, ProID } = contract
  const ids = company.store
    .table(piles)
    .where({ IncContractID })
    .filter(({ PilingNo }) => pileNumbers.includes(PilingNo))
  const body = {
    PilingApplyModel: {
      IncContractID,
      ContractName,
      PartyBID,
      PartyBName,
      ProjectID: ProID,
      ApplyTime: timeWithSlashes(),
      ...DAYS,
      Status,
      ...model,
    },
    PilingApplyItemList: [],
    PilingApplyDetailList: ids.map(({ PilingAcceptanceID }) => valueOf(PilingAcceptanceID)),
    WorkFlowModel: {
      WorkFlowNodeList:
        findApprovalFlow(company.store, model.PilingApplyID ?? '')?.nodes ??
        [CONTRACTOR, SUPERVISOR, OWNER].map(nodeOf),
      RtAccountList: [],
      ImageList: [],
      FileItemList: [],
    },
    ...more,
  }
  return send<string>(CONTRACTOR, model.PilingApplyID ? 'Update' : 'Create', body, key)
}

async function decide(Mobile: string, id: string, Status: number) {
  const {
    PostContent: { WorkFlow, WorkFlowNodeList },
  } = await workflow<CommonInfos>(Mobile, 'GetCommonInfos', id)
  const NodeID = WorkFlowNodeList![0]!.NodeID
  return (await workflow(Mobile, 'UpdateWorkFlow', { FlowID: WorkFlow!.FlowID, Status, Desciption: null, NodeID }))
    .State
}
const openTasks = (record: string) =>
  company.store.table(userTasks).where({ BusinessTableID: record, Status: 1 }).length

it('piles belong to a declaration from its submission on, until it is taken back or they are removed from it', async () => {
  const [first, second, third] = numbersOf(await undeclared()) as [string, string, string]
  const { PostContent: id } = await save(1, [first, second], {}, 'lost')
  expect((await save(1, [first, second], {}, 'lost')).PostContent).toBe(id)
  const draft = await stored(id)
  expect([numbersOf(draft), draft.PilingApplyDetailList!.length]).toEqual([numbersOf(await undeclared()), 2])

  await save(2, [first, second], { PilingApplyID: id })
  expect([numbersOf(await stored(id)), openTasks(id)]).toEqual([[first, second], 1])
  expect(numbersOf(await undeclared())).not.toContain(first)
  const twice = await save(2, [second, third])
  expect([twice.State, twice.Msg]).toEqual([
    REFUSED,
    expect.stringMatching(new RegExp(`^桩基${second}已在ZJ-\\d{4}-\\d{3}中申报$`)),
  ])

  expect([
    (await send(SUPERVISOR, 'Revoke', id)).State,
    (await send(CONTRACTOR, 'Revoke', id)).State,
    openTasks(id),
  ]).toEqual([REFUSED, 1, 0])
  expect(numbersOf(await undeclared())).toContain(first)
  // The page of a draft lists its own piles, its form all that could be declared.
  expect([numbersOf(await stored(id, 2)), numbersOf(await stored(id))]).toEqual([
    [first, second],
    numbersOf(await undeclared()),
  ])
  // The phone may repeat a request whose response was lost.
  expect((await send(CONTRACTOR, 'Revoke', id)).State).toBe(1)
  expect(await decide(SUPERVISOR, id, 2)).toBe(REFUSED)

  const again = { PilingApplyID: id }
  await save(2, [first, second], again)
  expect(await decide(SUPERVISOR, id, 3)).toBe(1)
  const noRoute = { WorkFlowModel: { WorkFlowNodeList: [], RtAccountList: [], ImageList: [], FileItemList: [] } }
  await save(2, [second], again, undefined, noRoute)
  expect([numbersOf(await stored(id)), numbersOf(await undeclared()).includes(first)]).toEqual([[second], true])
  expect([await decide(CONTRACTOR, id, 5), await decide(SUPERVISOR, id, 2), await decide(OWNER, id, 2)]).toEqual([
    1, 1, 1,
  ])
  expect((await stored(id)).PilingApplyModel!.Status).toBe(4)
})

it('piles of another contract are refused', async () => {
  const other = company.store
    .table(incContracts)
    .where({ ProID: contract.ProID, PartyBID: contract.PartyBID })
    .find(({ IsPiling }) => !IsPiling)!
  const { State, Msg } = await save(1, ['Z001'], { IncContractID: other.IncContractID })
  expect([State, Msg]).toEqual([REFUSED, '桩基Z001不属于所选合同，请重新获取'])
})

it('once the count of piles on the drawings is set, only the owner corrects it', async () => {
  const [free, later, last] = numbersOf(await undeclared()) as [string, string, string]
  const count = {
    ItemName: '预应力管桩',
    IncContractID: contract.IncContractID,
    ContractName: '',
    ParameterExtID: 'new',
    ParameterExtName: 'Φ900',
  }
  const counted = async () =>
    (await undeclared()).PilingApplyItemList!.find(({ ParameterExtID }) => ParameterExtID === 'new')?.ImgCount
  const declare = (pile: string, ImgCount: string) =>
    save(2, [pile], {}, undefined, { PilingApplyItemList: [{ ...count, ImgCount }] })
  const set = async (Mobile: string, ImgCount: string) =>
    (await company.sender('PilingApplyItem')(Mobile, 'Save', { ...count, ImgCount })).State
  expect([(await declare(last, '-12.5')).State, await counted()]).toEqual([1, undefined])
  const { PostContent: id } = await declare(free, '40')
  expect([await counted(), await set(SUPERVISOR, '41')]).toEqual(['40', REFUSED])
  await decide(SUPERVISOR, id, 2)
  expect([await set(OWNER, '42'), await counted()]).toEqual([1, '42'])
  await declare(later, '40')
  expect([await set(OWNER, '-12.5'), await counted()]).toEqual([REFUSED, '42'])
})

it('declarations are listed by day, creator and words, the last changed first, and drafts only for their author', async () => {
  const list = async (Mobile: string, filter: object) => {
    const { PostContent } = await send<PagedResult<PilingApplyModel>>(Mobile, 'GetPageAuthority', {
      ProjectID: contract.ProID,
      IsDeleted: 0,
      ...filter,
    })
    return PostContent.Items
  }
  const { PostContent: id } = await save(1, ['Z080'])
  expect((await list(CONTRACTOR, {}))[0]!.PilingApplyID).toBe(id)
  expect([(await list(OWNER, { Status: 1 })).length, (await list(CONTRACTOR, { Status: 1 })).length]).toEqual([0, 2])
  expect(await list(CONTRACTOR, { KeyWord: 'ZJ-2026-003' })).toMatchObject([{ PilingApplyNo: 'ZJ-2026-003' }])
  expect(await list(CONTRACTOR, { CreaterID: nodeOf(OWNER).AccountID })).toEqual([])
  const [year, month, day] = timeWithSlashes().slice(0, 10).split('/')
  const today = `${year}-${month}-${Number(day)}`
  const found = await list(CONTRACTOR, { ApplyTimeStart: `${today} 00:00:00`, ApplyTimeEnd: `${today} 23:59:59` })
  expect(found.map(({ PilingApplyID }) => PilingApplyID)).toContain(id)
})

it('each pile of a contract tells whether it is declared', () => {
  const rows = createPileModels(
    company.store,
    company.store.table(piles).where({ IncContractID: contract.IncContractID }),
  )
  const stateOf = (number: string) => rows.find(({ PilingNo }) => PilingNo === number)!.Status
  // The declarations of these piles: approved, waiting, void, and a draft.
  expect(['Z001', 'Z073', 'Z064', 'Z076'].map(stateOf)).toEqual([2, 2, 1, 1])
})
