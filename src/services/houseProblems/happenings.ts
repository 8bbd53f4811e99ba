import { post } from '@/app/request'
import type { Happening } from '@/sync/seen'
import { HOUSE_STATUS, HOUSE_STEP } from './actions'
import type { HomeProblemTrackingModel, HouseBundle } from './records'
import { houseStepText } from './states'
import { addressesOf } from './texts'

export const houseHappeningOf = (tracking: HomeProblemTrackingModel): Happening => ({
  ...tracking,
  id: tracking.HomeProblemTrackingID,
  kind: { text: houseStepText(tracking.HomeProblemTrackingType) ?? '处理' },
  text: tracking.Content,
  pictures: addressesOf(tracking.Pics).filter(Boolean),
  isMessage: Number(tracking.HomeProblemTrackingType) === HOUSE_STEP.FEEDBACK,
})

/** Reads the steps on a problem from the server; null when the problem no longer waits for a reply. */
export async function happenedToHouse(HomeCheckProblemID: string): Promise<Happening[] | null> {
  const {
    PostContent: { HomeCheckProblemModel, HomeProblemTrackingList },
  } = await post<HouseBundle>('HomeCheckProblemGetSingle', { PostContent: HomeCheckProblemID })
  if (Number(HomeCheckProblemModel.Status) !== HOUSE_STATUS.OPEN) return null
  return (HomeProblemTrackingList ?? []).map(({ HomeProblemTrackingModel }) =>
    houseHappeningOf(HomeProblemTrackingModel),
  )
}
