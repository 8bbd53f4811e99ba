import { contractors, OrgType, projects, rooms, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { contractTaxes, incContracts } from '../work/contracts'

/** The prices are those of a project with 400 homes. */
const works: [type: OrgType, name: string, price: number, piling?: true][] = [
  [OrgType.mainContractor, '施工总承包合同', 286_000_000],
  [OrgType.mainContractor, '桩基工程施工合同', 18_600_000, true],
  [OrgType.mainContractor, '基坑支护及土方工程合同', 12_400_000],
  [OrgType.subcontractor, '机电安装工程分包合同', 41_500_000],
  [OrgType.subcontractor, '地下室、屋面及外墙防水工程专业分包合同（含材料供应、检测及保修）', 6_280_000],
  [OrgType.subcontractor, '消防工程分包合同', 9_700_000],
]

/** The tax categories of contracts. A contract has the first one, two or three of them. */
const taxes: [name: string, rate: number][] = [
  ['建筑服务', 0.09],
  ['设备材料', 0.13],
  ['技术服务', 0.06],
]

export function fill(store: Store): void {
  for (const { ProID, ProName } of store.table(projects).all()) {
    const size = store.table(rooms).where({ ProjectID: ProID }).length / 400
    for (const firm of store.table(contractors).where({ ProID })) {
      for (const [, name, price, piling = false] of works.filter(([type]) => type === firm.OrgType)) {
        const SumPrice = Math.round((price * size) / 10_000) * 10_000
        const contract = store.table(incContracts).put({
          IncContractID: sampleId(`contract ${ProID} ${firm.OrgID} ${name}`),
          ProID,
          ContractName: `${ProName}${name}（${firm.ContractorsName.slice(0, 2)}）`,
          PartyBID: firm.OrgID,
          PartyBName: firm.ContractorsName,
          IsPiling: piling,
          HavePilingImg: piling,
          SumPrice,
          NewOutputValue: SumPrice / 25,
          LastCumulativeValue: 0,
          LastCumulativeAmount: 0,
          AfterPaymentAmount: 0,
        })
        addTaxes(store, contract.IncContractID, piling ? 1 : firm.OrgType === OrgType.mainContractor ? 3 : 2)
      }
    }
  }
}

function addTaxes(store: Store, BusinessTableID: string, count: number): void {
  for (const [TaxCategoryName, TaxRate] of taxes.slice(0, count)) {
    store.table(contractTaxes).put({
      TaxDetailID: sampleId(`tax ${BusinessTableID} ${TaxCategoryName}`),
      BusinessTableID,
      TaxCategoryName,
      TaxRate,
    })
  }
}
