import { dashTime } from '../../action'
import { scheduleFigures } from '../../figures/areas'
import { report } from '../../figures/report'

/** Without a period: the month before this one. */
function lastMonth() {
  const now = new Date()
  const first = (month: number) => new Date(now.getFullYear(), now.getMonth() + month, 1)
  return { StartTime: dashTime(first(-1)), EndTime: dashTime(first(0).getTime() - 1000) }
}

export const GetScheduleCount = report('800709', call => {
  const { due, onTime, buildingsBehind } = scheduleFigures({ ...call, content: { ...lastMonth(), ...call.content } })
  return { ACount: due, BCount: onTime, CCount: buildingsBehind }
})
