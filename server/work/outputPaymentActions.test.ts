import { afterAll, beforeAll, expect, it } from 'vitest'
import type { IncContract } from '../../src/services/contracts'
import type { DeductionRegister } from '../../src/services/deductions'
import type { DeductionBinding, OutputPayment, PaymentModel } from '../../src/services/outputPayments/records'
import type { CommonInfos } from '../../src/services/workflow/records'
import { isRealId } from '../../src/utils/noId'
import { type Participant, signInParticipant } from '../../tests/support/requests'
import type { PagedResult } from '../envelope'
import { type SampleServer, startServer } from '../start'

let server: SampleServer
let builder: Participant
let supervisor: Participant
let owner: Participant
let office: Participant
let rival: Participant
let ProID: string

beforeAll(async () => {
  server = await startServer({ port: 0 })
  const signIn = (number: string) => signInParticipant(server.url, number)
  ;[builder, supervisor, owner, office, rival] = await Promise.all([
    signIn('13800000003'),
    signIn('13800000002'),
    signIn('13800000001'),
    signIn('13800000006'),
    signIn('13800000004'),
  ])
  ProID = (await builder.ask<{ ProID: string }[]>('Project/GetAuthorityProjectList')).PostContent[0]!.ProID
})
afterAll(() => server.close())

/** Reads the second contract as it is now. The samples have no payment applications for it. */
async function contractNow() {
  const { PostContent } = await builder.ask<PagedResult<IncContract>>('CommonIncContract/GetPageByOrgTypeCostSynergy', {
    ProjectID: ProID,
    contractName: null,
  })
  return PostContent.Items[1]!
}

async function offered(OutputPaymentID: string | null) {
  const { IncContractID } = await contractNow()
  const wish = { IncContractID, PaymentID: '1' }
  const { PostContent } = await builder.ask<DeductionRegister[]>('DeductionRegister/GetList', wish)
  return PostContent.filter((row) => !isRealId(row.OutputPaymentID) || row.OutputPaymentID === OutputPaymentID)
}

async function save(
  payment: Partial<OutputPayment>,
  deductions: Partial<DeductionBinding>[],
  saveLocalTime?: string,
  flow = {},
) {
  const { IncContractID, ContractName } = await contractNow()
  return builder.ask<string>(
    'OutputPayment/Create',
    {
      OutputPayment: { ProID, IncContractID, ContractName, Theme: '进度款', Status: 1, ...payment },
      TaxDetailList: [],
      OutputContactList: [],
      OutputPilingApplyList: [],
      DeductionRegisterList: deductions,
      WorkFlowModel: {
        WorkFlowNodeList: [builder, supervisor, owner].map(({ node }) => node),
        RtAccountList: [],
        ImageList: [],
        FileItemList: [],
        ...flow,
      },
    },
    { saveLocalTime },
  )
}

const model = async (id: string) =>
  (await builder.ask<PaymentModel>('OutputPayment/GetOutputPaymentModel', id)).PostContent
const remarks = (rows: DeductionRegister[] | null) => rows!.map(({ Remark }) => Remark)

async function approve(person: Participant, id: string) {
  const {
    PostContent: { WorkFlow },
  } = await person.ask<CommonInfos>('WorkFlow/GetCommonInfos', id)
  return (await person.ask('WorkFlow/UpdateWorkFlow', { FlowID: WorkFlow!.FlowID, Status: '2', Desciption: null }))
    .State
}

it('a deduction belongs to the application that is saved first, and a later one that wants it is not stored', async () => {
  const [first, second] = await offered(null)
  const { PostContent: id } = await save({}, [first!], 'lost')
  expect((await save({}, [first!], 'lost')).PostContent).toBe(id)

  const late = await save({ Theme: '来晚了' }, [second!, first!])
  expect([late.State, late.Msg]).toEqual([2, `扣款“${first!.Remark}”已被其他付款申请关联`])
  expect(remarks(await offered(null))).toContain(second!.Remark)
  expect(remarks(await offered(null))).not.toContain(first!.Remark)
  expect(remarks(await offered(id))).toContain(first!.Remark)

  const { PostContent: infos } = await builder.ask<CommonInfos>('WorkFlow/GetCommonInfos', id)
  await save({ OutputPaymentID: id }, [{ ...first, IsDeleted: 1 }, second!], undefined, infos)
  expect(remarks((await model(id)).DeductionRegisterList)).toEqual([second!.Remark])
  expect(remarks(await offered(null))).toContain(first!.Remark)
})

it('an application that is sent again after a lost response keeps only what the second request contains', async () => {
  const [first, second] = await offered(null)
  const file = { FileItemID: first!.DeductionRegisterID, FileUrl: 'a.pdf', FileName: 'a.pdf', FileSize: 1, ID: null }
  const flow = { RtAccountList: [office.node], ImageList: [{ FileUrl: 'a.jpg', Label: '' }], FileItemList: [file] }
  const { PostContent: id } = await save({}, [first!, second!], 'again', flow)
  await save({}, [second!], 'again', flow)
  expect(remarks((await model(id)).DeductionRegisterList)).toEqual([second!.Remark])
  const { PostContent: infos } = await builder.ask<CommonInfos>('WorkFlow/GetCommonInfos', id)
  expect([infos.ImageList, infos.WorkFlowAccountList, infos.FileItemList].map((list) => list!.length)).toEqual([
    1, 1, 1,
  ])
  await save({ OutputPaymentID: id }, [{ ...second!, IsDeleted: 1 }], undefined, infos)
})

it('an application tells when its author last changed it, and this time does not count as a change when it is sent again', async () => {
  const { PostContent: id } = await save({ Status: 2 }, [], 'timed')
  const { UpdateTime } = (await model(id)).OutputPaymentModel as { UpdateTime?: string }
  expect(UpdateTime).toMatch(/^\d{4}\//)
  expect(await approve(supervisor, id)).toBe(1)
  expect((await save({ Status: 2, UpdateTime } as object, [], 'timed')).State).toBe(1)
})

it('the owner changes deductions while he has the turn, and a payment counts as paid once all have approved', async () => {
  const before = await contractNow()
  const { PostContent: id } = await save({ Status: 2, ApplyAmount: '341.09', CumulativeOutputValue: '9000.5' }, [])
  const [free] = await offered(id)
  const bind = async (person: Participant, fields = {}) =>
    (await person.ask('DeductionRegister/BindOrUnbind', [{ ...free, OutputPaymentID: id, ...fields }])).State

  expect([await bind(builder), await bind(supervisor), await bind(owner)]).toEqual([2, 2, 2])
  expect(await approve(supervisor, id)).toBe(1)
  expect([await bind(supervisor), await bind(owner)]).toEqual([2, 1])
  expect(remarks((await model(id)).DeductionRegisterList)).toEqual([free!.Remark])
  expect([await bind(owner, { IsDeleted: 1 }), (await model(id)).DeductionRegisterList]).toEqual([1, []])

  const paid = ({ LastCumulativeAmount, AfterPaymentAmount, LastCumulativeValue }: IncContract) => [
    LastCumulativeAmount,
    AfterPaymentAmount,
    LastCumulativeValue,
  ]
  expect(paid(before)).toEqual([0, 0, 0])
  expect(paid(await contractNow())).toEqual([0, 341.09, 0])
  expect([await approve(owner, id), await approve(office, id)]).toEqual([1, 1])
  expect(paid(await contractNow())).toEqual([341.09, 341.09, 9000.5])
})

it('the list contains the applications that match the filter, and drafts only for their author', async () => {
  await save({ Theme: '只有我看得到' }, [])
  const themes = async (person: Participant, filter: object) => {
    const { PostContent } = await person.ask<PagedResult<OutputPayment>>('OutputPayment/AppGetPageAuthority', {
      ProID,
      ...filter,
    })
    return PostContent.Items.map(({ Theme }) => Theme)
  }
  expect(await themes(builder, { KeyWord: '看得到' })).toEqual(['只有我看得到'])
  expect([await themes(owner, { KeyWord: '看得到' }), await themes(owner, { Type: 2 })]).toEqual([[], []])
  expect(await themes(owner, { Status: '255' })).toEqual(['样板段工程款申请'])
})

it('another firm on the site can neither see an application nor attach files to it', async () => {
  const { PostContent: id } = await save({ Status: 2 }, [])
  const {
    PostContent: { WorkFlow },
  } = await builder.ask<CommonInfos>('WorkFlow/GetCommonInfos', id)
  const attach = async ({ ask }: Participant) =>
    (
      await ask('WorkFlow/UpdateCommonInfo', {
        FlowID: WorkFlow!.FlowID,
        FileItemList: [{ FileName: '发票.pdf', FileUrl: 'a.pdf', FileItemID: 'b' }],
      })
    ).State
  expect([await attach(supervisor), await attach(rival)]).toEqual([1, 2])
  const filesFor = async ({ ask }: Participant) =>
    (await ask<object[]>('WorkFlow/GetCommonFileItemList', { BusinessTableID: id })).PostContent.length
  expect([await filesFor(owner), await filesFor(rival)]).toEqual([1, 0])
  expect((await rival.ask<CommonInfos>('WorkFlow/GetCommonInfos', id)).PostContent).toMatchObject({
    WorkFlow: null,
    WorkFlowNodeList: [],
    ImageList: [],
  })
  expect((await rival.ask('OutputPayment/GetOutputPaymentModel', id)).State).toBe(2)
})
