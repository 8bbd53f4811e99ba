import { action } from '../../action'
import { foundationPitFigures, foundationPitRegions } from '../../figures/foundationPits'
import { report } from '../../figures/report'
import { staffWorkload, type WorkloadWish } from '../../figures/workload'

export const GetFoundationPitCount = report('800708', foundationPitFigures)
export const GetFoundationPitSchemeRegionList = report('800708', foundationPitRegions)

export const GetStaffWorkloadCount = action<WorkloadWish>(call => {
  call.asker.need('800139')
  return staffWorkload(call)
})
