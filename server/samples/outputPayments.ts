import { PROGRESS_PAYMENT_TYPE_ID } from '../../src/services/outputPayments/records'
import { contractors, sampleId, NO_ID } from '../company/records'
import { parameterExtensions } from '../dictionaries/records'
import type { Store } from '../store/store'
import { DAY, startOfDay, timeWithSlashes } from '../times'
import { incContracts, type StoredContract } from '../work/contracts'
import { bankCards, deductions } from '../work/deductions'
import { outputPayments } from '../work/outputPayments'
import { addApproval, attachFile, copyApproved } from './parts/approvals'
import { Chance, type Person, type Site, sitesOf } from './parts/sites'

const COST_DICTIONARIES = '5f132450-9cc0-4493-9050-75ba0d1505d9'
const ATTACHMENTS = '1004d7ea-d727-4155-9c13-59fd5348f3fb'
const ITEM_NAME = '产值/付款申请确认单审批'
const types = [
  [PROGRESS_PAYMENT_TYPE_ID, '进度款'],
  ['1563935429469', '预付款'],
] as const
const names = [
  ['1', '工程进度款'],
  ['2', '农民工工资专户款'],
  ['3', '质量保证金'],
] as const
/** The title of the progress payment for the month that was `ago` months ago. */
const monthly = (ago: number) =>
  `${Number(timeWithSlashes(startOfDay(Date.now(), { months: -ago, day: 1 })).slice(5, 7))}月进度款申请`

/** Payment applications in every state. Of the two that wait on site (status 2), one has waited too long. */
const stories: [Theme: string, Status: number, days: number][] = [
  [monthly(1), 2, 6],
  ['1#楼主体节点款申请', 2, 1],
  ['地下室节点款申请', 3, 2],
  [monthly(2), 4, 40],
  [monthly(3), 4, 70],
  ['安全文明施工费申请', 5, 1],
  [monthly(0), 1, 0],
  ['样板段工程款申请', 255, 30],
]
const reasons = ['临时用电电费', '施工用水水费', '现场清洁罚款', '甲供材料超领', '成品保护不到位', '安全帽佩戴检查罚款']
const banks = ['中国工商银行杭州滨江支行', '中国建设银行杭州高新支行', '招商银行杭州分行']

const entryId = (ItemName: string, name: string) => sampleId(`entry ${ItemName} ${name}`)

function fillDictionaries(store: Store): void {
  const lists = [
    [COST_DICTIONARIES, '款项名称', names],
    [
      ATTACHMENTS,
      ITEM_NAME,
      [
        ['盖章扫描件', '付款申请书'],
        ['', '其他附件'],
      ],
    ],
  ] as const
  for (const [ParameterID, ItemName, entries] of lists) {
    for (const [index, [ParameterExtValue, ParameterExtName]] of entries.entries()) {
      store.table(parameterExtensions).put({
        ParameterExtID: entryId(ItemName, ParameterExtName),
        ParameterID,
        ItemName,
        ParameterExtName,
        ParameterExtValue,
        IsMust: ParameterExtName === '付款申请书',
        Number: index + 1,
      })
    }
  }
}

/** Adds one to three bank cards for each firm. */
function fillCards(store: Store): void {
  const firms = new Map(
    store
      .table(contractors)
      .all()
      .map(({ OrgID, ContractorsName }) => [OrgID, ContractorsName]),
  )
  for (const [place, [OrgID, AccountName]] of [...firms].entries()) {
    for (const [index, BankName] of banks.slice(0, 1 + ((place + 1) % banks.length)).entries()) {
      store.table(bankCards).put({
        BankCardID: sampleId(`card ${OrgID} ${index}`),
        OrgID,
        AccountName,
        BankName,
        BankNumber: `62220212020${String(place * 7 + index + 13_570_246)}`,
        CreateTime: timeWithSlashes(Date.now() - index * DAY),
      })
    }
  }
}

/**
 * Adds six, four and two deductions for the three kinds of payment. The payment application `holder` uses the first
 * one.
 */
function addDeductions(store: Store, { IncContractID }: StoredContract, holder: string): void {
  for (const [place, [PaymentID]] of names.entries()) {
    for (const [index, reason] of reasons.slice(place * 2).entries()) {
      store.table(deductions).put({
        DeductionRegisterID: sampleId(`deduction ${IncContractID} ${PaymentID} ${reason}`),
        IncContractID,
        PaymentID,
        Remark: reason,
        DeductionAmount: 1_250.5 + index * 830,
        OutputPaymentID: place || index ? NO_ID : holder,
        CreateTime: timeWithSlashes(Date.now() - (index + 3) * DAY),
      })
    }
  }
}

function addPayment(
  store: Store,
  { project }: Site,
  contract: StoredContract,
  people: Person[],
  place: number,
): string {
  const [Theme, Status, days] = stories[place]!
  const { IncContractID, ContractName, PartyBID, PartyBName, SumPrice = 0 } = contract
  const OutputPaymentID = sampleId(`payment ${IncContractID} ${place}`)
  const time = Date.now() - (days + 2) * DAY
  const [type, name] = [types[Status === 5 ? 1 : 0], names[0]]
  const [card] = store.table(bankCards).where({ OrgID: PartyBID })
  const output = SumPrice / 25
  const ApplyAmount = output * 0.8
  /** How many applications were approved before. */
  const approved = stories.filter(([, status, ago]) => status === 4 && ago > days).length
  store.table(outputPayments).put({
    OutputPaymentID,
    IncContractID,
    ContractName,
    PartyBOrgID: PartyBID,
    PartyBName,
    Theme,
    ApplyAmount,
    ActualAmount: approved * ApplyAmount,
    CumulativeOutputValue: (approved + 1) * output,
    AfterActualAmount: (approved + 1) * ApplyAmount,
    CumulativePaymentRatio: ((approved * ApplyAmount * 100) / SumPrice).toFixed(2),
    ...(type[0] === PROGRESS_PAYMENT_TYPE_ID && {
      PreCumulativeOutputValue: approved * output,
      NewCumulativeOutputValue: output,
    }),
    DeclareTime: timeWithSlashes(time).slice(0, 10),
    DeclareExplain: '',
    Declarant: people[0]!.UserName,
    PaymentTypeID: type[0],
    PaymentTypeName: type[1],
    PaymentID: name[0],
    PaymentName: name[1],
    BankNumber: card?.BankNumber ?? '',
    BankName: card?.BankName ?? '',
    AccountName: card?.AccountName ?? '',
    ReceivingUnit: PartyBName,
    ProID: project.ProID,
    ProName: project.ProName,
    ProOrgID: project.OrgID,
    ImgUrl: null,
    Status,
    CreaterID: people[0]!.ID,
    CreateTime: timeWithSlashes(time),
    taxLines: [
      {
        TaxDetailID: sampleId(`tax line ${OutputPaymentID}`),
        TaxCategoryName: '建筑服务',
        TaxRate: 0.09,
        AssessAmountTax: ApplyAmount,
        AssessAmount: (ApplyAmount * 0.91).toFixed(2),
      },
    ],
    pilings: [],
    changes: [],
  })
  attachFile(store, OutputPaymentID, people[0]!, timeWithSlashes(time), {
    FileItemID: entryId(ITEM_NAME, '付款申请书'),
    FileItemName: '付款申请书',
    text: Theme,
  })
  addApproval(store, { type: 3, id: OutputPaymentID, people, Status, days })
  return OutputPaymentID
}

export function fill(store: Store): void {
  fillDictionaries(store)
  fillCards(store)
  const chance = new Chance()
  for (const site of sitesOf(store)) {
    const { project, builders, supervisors, engineers } = site
    for (const [index, contract] of store.table(incContracts).where({ ProID: project.ProID }).entries()) {
      const starter = builders.find(({ OrgID }) => OrgID === contract.PartyBID)
      const isPaid = index === 0 && starter && supervisors.length > 0 && engineers.length > 0
      const ids = !isPaid
        ? []
        : stories.map((_, place) =>
            addPayment(store, site, contract, [starter, chance.pick(supervisors), chance.pick(engineers)], place),
          )
      addDeductions(store, contract, ids[0] ?? NO_ID)
    }
  }
}

export function fillMany(store: Store): void {
  copyApproved(store, outputPayments)
  const [deduction] = store.table(deductions).where({ PaymentID: '3', OutputPaymentID: NO_ID })
  for (let number = 1; number <= 2000; number++) {
    store.table(deductions).put({
      ...deduction!,
      DeductionRegisterID: sampleId(`many deductions ${number}`),
      Remark: `${number}号扣款：${reasons[number % reasons.length]!}`,
      DeductionAmount: number / 100,
      CreateTime: timeWithSlashes(Date.now() - (30 + number / 50) * DAY),
    })
  }
}
