import { sampleId } from '../company/records'
import { parameterExtensions } from '../dictionaries/records'
import type { Store } from '../store/store'
import { DAY, timeWithSlashes } from '../times'
import { incContracts } from '../work/contracts'
import { settlements } from '../work/contractSettlements'
import { addApproval, copyApproved } from './parts/approvals'
import { Chance, sitesOf } from './parts/sites'

const TYPES = '4c44474c-35da-4484-891d-23a65652cff6'
const ATTACHMENTS = '1004d7ea-d727-4155-9c13-59fd5348f3fb'
const types = ['过程结算', '竣工结算', '分部结算']
/** What the settlements of each type cover, and their share of the contract's price. */
const scopes = [
  ['本期已完成并验收合格的工程', 0.04],
  ['已交付楼栋的全部工程内容', 0.2],
  ['已封顶楼栋的地下室及主体结构工程', 0.15],
] as const
/** Settlements in every state. Of the two that wait on site (status 2), one has waited too long. */
const stories: [Status: number, days: number][] = [
  [2, 6],
  [2, 1],
  [3, 2],
  [4, 12],
  [5, 1],
  [1, 0],
  [255, 30],
]

export function fill(store: Store): void {
  types.forEach((ParameterExtName, index) =>
    store.table(parameterExtensions).put({
      ParameterExtID: sampleId(`settlement type ${ParameterExtName}`),
      ParameterID: TYPES,
      ItemName: '结算类型',
      ParameterExtName,
      ParameterExtValue: String(index + 1),
      IsMust: false,
      Number: index + 1,
    }),
  )
  for (const [index, ParameterExtName] of ['结算申请书', '其他附件'].entries()) {
    store.table(parameterExtensions).put({
      ParameterExtID: sampleId(`extension settlement ${ParameterExtName}`),
      ParameterID: ATTACHMENTS,
      ItemName: '结算申请审批',
      ParameterExtName,
      ParameterExtValue: index ? '' : '盖章扫描件',
      IsMust: false,
      Number: index + 1,
    })
  }
  const chance = new Chance()
  for (const { project, builders, supervisors, engineers } of sitesOf(store)) {
    for (const contract of store.table(incContracts).where({ ProID: project.ProID }).slice(0, 1)) {
      const starter = builders.find(({ OrgID }) => OrgID === contract.PartyBID)
      if (!starter || !supervisors.length || !engineers.length) continue
      for (const [place, [Status, days]] of stories.entries()) {
        const id = sampleId(`settlement ${contract.IncContractID} ${place}`)
        const time = Date.now() - (days + 2) * DAY
        const DeclaredAmount = (contract.SumPrice ?? 0) * scopes[place % 3]![1]
        store.table(settlements).put({
          ContractSettlementID: id,
          IncContractID: contract.IncContractID,
          ContractName: contract.ContractName,
          PartyBOrgID: contract.PartyBID,
          PartyBName: contract.PartyBName,
          SettlementTypeID: String((place % 3) + 1),
          SettlementTypeName: types[place % 3]!,
          DeclaredAmount,
          ProgressAmount: DeclaredAmount * 0.8,
          ProvisionalAmount: 0,
          DeclareTime: timeWithSlashes(time).slice(0, 10),
          SettlementScope: scopes[place % 3]![0],
          DeclareExplain: '',
          workFlowAccountNameIds: '',
          workFlowAccountNameStr: '',
          ImgUrl: null,
          Status,
          ProID: project.ProID,
          ProName: project.ProName,
          ProOrgID: project.OrgID,
          CreaterID: starter.ID,
          CreateTime: timeWithSlashes(time),
          taxLines: [
            {
              TaxDetailID: sampleId(`tax line ${id}`),
              TaxCategoryName: '建筑服务',
              TaxRate: 0.09,
              AssessAmountTax: DeclaredAmount,
              AssessAmount: (DeclaredAmount * 0.91).toFixed(2),
            },
          ],
        })
        addApproval(store, {
          type: 5,
          id,
          people: [starter, chance.pick(supervisors), chance.pick(engineers)],
          Status,
          days,
        })
      }
    }
  }
}

export const fillMany = (store: Store) => copyApproved(store, settlements)
