import { dashTime } from '../../action'
import { scheduleFigures } from '../../figures/areas'
import { report } from '../../figures/report'
import { startOfDay } from '../../times'

/** Without a period: the month before this one. */
function lastMonth() {
  const first = (months: number) => startOfDay(Date.now(), { months, day: 1 })
  return { StartTime: dashTime(first(-1)), EndTime: dashTime(first(0) - 1000) }
}

export const GetScheduleCount = report('800709', call => {
  const { due, onTime, buildingsBehind } = scheduleFigures({ ...call, content: { ...lastMonth(), ...call.content } })
  return { ACount: due, BCount: onTime, CCount: buildingsBehind }
})
