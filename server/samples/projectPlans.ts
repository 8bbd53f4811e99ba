import { sectionPicId } from '../company/construction'
import { contractors, OrgType, projects, sampleId, sections } from '../company/records'
import { contractRanges, projectDrawings } from '../dictionaries/records'
import { sitePlanAddress } from '../drawings/plans'
import type { Store } from '../store/store'

const works = ['机电安装工程', '精装修工程', '防水工程']
const plans: [PicType: number, PicName: string][] = [
  [2, '总平面图'],
  [4, '施工平面布置图'],
  [7, '地下室平面图'],
]

/** Adds the subcontractors' works in each section, and the drawings of each project. */
export function fill(store: Store): void {
  for (const { ProID } of store.table(projects).all()) {
    const firms = store.table(contractors).where({ ProID, OrgType: OrgType.subcontractor })
    store
      .table(sections)
      .where({ ProID })
      .forEach(({ PrimaryContractRangeID, PrimaryContractRangeName, ProjectPicID }, place) => {
        firms.forEach(({ ContractorsID, ContractorsName }, index) =>
          store.table(contractRanges).put({
            ContractRangeID: sampleId(`contract range ${PrimaryContractRangeID} ${ContractorsID}`),
            ContractRangeName: `${PrimaryContractRangeName}${works[index % works.length]}`,
            PrimaryContractRangeID,
            ProID,
            ContractorsID,
            ContractorsName,
          }),
        )
        if (ProjectPicID) {
          store.table(projectDrawings).put({
            ProjectPicID: sectionPicId(ProID, place),
            ProID,
            PicName: `${PrimaryContractRangeName}施工图`,
            PicType: 6,
            PicUrl: sitePlanAddress(6),
          })
        }
      })
    for (const [PicType, PicName] of plans) {
      store.table(projectDrawings).put({
        ProjectPicID: sampleId(`plan ${ProID} ${PicType}`),
        ProID,
        PicName,
        PicType,
        PicUrl: sitePlanAddress(PicType),
      })
    }
  }
}
