import { action } from '../../action'
import { foundationPitFigures } from '../../figures/areas'
import { report } from '../../figures/report'
import { staffWorkload, type WorkloadWish } from '../../figures/workload'

export const GetFoundationPitCount = report('800708', call => {
  const { warnings, normal } = foundationPitFigures(call)
  return { BCount: warnings, CCount: normal }
})

export const GetStaffWorkloadCount = action<WorkloadWish>(call => {
  call.asker.need('800139')
  return staffWorkload(call)
})
