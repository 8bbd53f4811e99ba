import { pagedAction } from '@/app/request/actions'
import { GetScheduleItemList } from '@/services/progressPlans'

export interface PortalPlan {
  ScheduleID: string
  ScheduleName: string
}

const IN_FORCE = 1
const plansOf = pagedAction<{ ProID: string; Status: number }, PortalPlan>('GetSchedulePageList')

export const portalScheduleService = {
  /** Loads the plans of a project that are in force, a hundred at most. */
  GetSchedulePageList: async (ProID: string): Promise<PortalPlan[]> =>
    (await plansOf({ ProID, Status: IN_FORCE }, { PageNumber: 1, PageSize: 100 })).Items,
  GetScheduleItemList,
}
