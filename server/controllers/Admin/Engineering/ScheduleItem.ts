import { action } from '../../../action'
import { countNodesByPunctuality, scheduleItems } from '../../../work/progressPlans'

export const GetScheduleItemCount = action<string>(({ content: ScheduleID, store }) => {
  const { count, done, late } = countNodesByPunctuality(store.table(scheduleItems).where({ ScheduleID }))
  return { Count: count, OnTimeCount: done, DelayCount: late }
})
