import { accounts, contractors, OrgType, participants, projects, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { slashTime } from '../times'
import { flows, FlowStatus, notYet, operateLogs, StepStatus } from '../work/approvals'
import { contractChanges, incContracts, pilingDeclarations, type StoredContract } from '../work/contracts'

const DAY = 24 * 60 * 60 * 1000

const works: [type: OrgType, name: string, price: number, piling?: true][] = [
  [OrgType.mainContractor, '施工总承包合同', 286_000_000],
  [OrgType.mainContractor, '桩基工程施工合同', 18_600_000, true],
  [OrgType.mainContractor, '基坑支护及土方工程合同', 12_400_000],
  [OrgType.subcontractor, '机电安装工程分包合同', 41_500_000],
  [OrgType.subcontractor, '地下室、屋面及外墙防水工程专业分包合同（含材料供应、检测及保修）', 6_280_000],
  [OrgType.subcontractor, '消防工程分包合同', 9_700_000],
]

const changes = [
  '3#楼标准层阳台栏板改为玻璃栏杆', '地下室B2层集水井由6座增加至9座，位置见附图', '售楼处雨棚结构加固', '1#、2#楼外墙涂料颜色调整',
  '消防水池扩容', '样板房户型优化',
]

export function fill(store: Store): void {
  for (const { ProID, ProName } of store.table(projects).all()) {
    for (const firm of store.table(contractors).where({ ProID })) {
      for (const [, name, SumPrice, piling = false] of works.filter(([type]) => type === firm.OrgType)) {
        const contract = store.table(incContracts).put({
          IncContractID: sampleId(`contract ${ProID} ${firm.OrgID} ${name}`), ProID,
          ContractName: `${ProName}${name}（${firm.ContractorsName.slice(0, 2)}）`,
          PartyBID: firm.OrgID, PartyBName: firm.ContractorsName, IsPiling: piling, HavePilingImg: piling, SumPrice,
          NewOutputValue: 0, LastCumulativeValue: 0, LastCumulativeAmount: 0, AfterPaymentAmount: 0,
        })
        addRecords(store, contract)
      }
    }
  }
}

function addRecords(store: Store, { IncContractID, IsPiling, ProID, PartyBID }: StoredContract): void {
  const records = changes.map(ChangeName => store.table(contractChanges).put({
    EngineeringContactID: sampleId(`change ${IncContractID} ${ChangeName}`), ChangeName, IncContractID,
  }))
  addFlow(store, records[0]!.EngineeringContactID, ProID, PartyBID)
  if (IsPiling) addDeclarations(store, IncContractID, ProID, PartyBID)
}

/** One every few days; a few come late. */
function addDeclarations(store: Store, IncContractID: string, ProID: string, OrgID: string): void {
  const declarants = store.table(participants).where({ ProID, OrgID })
  for (let number = 1; number <= 26; number++) {
    const time = Date.now() - (26.5 - number) * 2.7 * DAY
    const end = time - (1 + ((number * 5) % 9)) * DAY
    store.table(pilingDeclarations).put({
      PilingApplyID: sampleId(`piling ${IncContractID} ${number}`),
      PilingApplyNo: `ZJ-2026-${String(number).padStart(3, '0')}`, IncContractID, ProID, Status: 4,
      JobStartDate: slashTime(end - 6 * DAY).slice(0, 10), JobEndDate: slashTime(end).slice(0, 10),
      ApplyTime: slashTime(time), CreaterID: declarants[number % declarants.length]?.AccountID ?? '',
    })
  }
}

/** The firm has started the approval, the supervisor has agreed, the owner is next. */
function addFlow(store: Store, BusinessTableID: string, ProID: string, OrgID: string): void {
  const [starter] = store.table(participants).where({ ProID, OrgID })
  const [supervisor] = store.table(participants).where({ ProID, OrgType: OrgType.supervisor })
  const [owner] = store.table(accounts).where({ Mobile: '13800000001' })
  if (!starter || !supervisor || !owner) return
  const step = (name: string, AccountID: string, AccountName: string, OrgName: string) => ({
    NodeID: sampleId(`node ${BusinessTableID} ${name}`), AccountID, AccountName, OrgName, WorkDay: 0, Desciption: '',
  })
  store.table(flows).put({
    FlowID: sampleId(`flow ${BusinessTableID}`), BusinessTableID, Status: FlowStatus.running,
    CreaterID: starter.AccountID, CurrentAccountID: owner.ID, WorkFlowAccountList: [], ImageList: [],
    RouteLogList: [
      {
        ...step('start', starter.AccountID, starter.ParticipantsName, starter.OrgName), Status: StepStatus.started,
        LogTime: slashTime(Date.now() - 6 * DAY),
      },
      {
        ...step('supervisor', supervisor.AccountID, supervisor.ParticipantsName, supervisor.OrgName), WorkDay: 2,
        Status: StepStatus.approved, Desciption: '现场情况属实，同意', LogTime: slashTime(Date.now() - 2 * DAY),
      },
      { ...step('owner', owner.ID, owner.UserName, ''), Status: StepStatus.open, LogTime: notYet },
    ],
  })
  store.table(operateLogs).put({
    ID: sampleId(`log ${BusinessTableID}`), BusiessTableID: BusinessTableID, CreaterName: '成本系统',
    CreateTime: slashTime(Date.now() - DAY), Content: '已进入成本复核', LogType: 2,
  })
}
