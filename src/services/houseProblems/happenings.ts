import { post } from '@/app/request'
import type { RecordEvent } from '@/sync/seen'
import { HOUSE_PROBLEM_STATUS, HOUSE_PROBLEM_STEP } from './actions'
import type { HomeProblemTrackingModel, HouseProblemResponse } from './records'
import { houseStepText } from './states'
import { splitPictureAddresses } from './texts'

export const eventOfHouseStep = (tracking: HomeProblemTrackingModel): RecordEvent => ({
  ...tracking,
  id: tracking.HomeProblemTrackingID,
  kind: { text: houseStepText(tracking.HomeProblemTrackingType) ?? '处理' },
  text: tracking.Content,
  pictures: splitPictureAddresses(tracking.Pics).filter(Boolean),
  isMessage: Number(tracking.HomeProblemTrackingType) === HOUSE_PROBLEM_STEP.FEEDBACK,
})

/** Reads the steps on a problem from the server; null when the problem no longer waits for a reply. */
export async function readHouseProblemEvents(HomeCheckProblemID: string): Promise<RecordEvent[] | null> {
  const {
    PostContent: { HomeCheckProblemModel, HomeProblemTrackingList },
  } = await post<HouseProblemResponse>('HomeCheckProblemGetSingle', { PostContent: HomeCheckProblemID })
  if (Number(HomeCheckProblemModel.Status) !== HOUSE_PROBLEM_STATUS.OPEN) return null
  return (HomeProblemTrackingList ?? []).map(({ HomeProblemTrackingModel }) =>
    eventOfHouseStep(HomeProblemTrackingModel),
  )
}
