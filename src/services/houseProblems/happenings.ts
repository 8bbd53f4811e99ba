import { signedInUser } from '@/app/permissions'
import { post } from '@/app/request'
import type { RecordBeforeStep, RecordEvent } from '@/sync/seen'
import { HOUSE_PROBLEM_STATUS, HOUSE_PROBLEM_STEP, isHouseRectifier } from './actions'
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

/** Reads the steps on a problem from the server, and whether it still waits for a reply of the user or his firm. */
export async function readHouseProblemBeforeStep(HomeCheckProblemID: string, kind: number): Promise<RecordBeforeStep> {
  const {
    PostContent: { HomeCheckProblemModel, HomeProblemTrackingList },
  } = await post<HouseProblemResponse>('HomeCheckProblemGetSingle', { PostContent: HomeCheckProblemID })
  const user = signedInUser()
  return {
    happened: (HomeProblemTrackingList ?? []).map(({ HomeProblemTrackingModel }) =>
      eventOfHouseStep(HomeProblemTrackingModel),
    ),
    allowsStep:
      Number(HomeCheckProblemModel.Status) === HOUSE_PROBLEM_STATUS.OPEN &&
      user !== null &&
      isHouseRectifier(HomeCheckProblemModel, user),
    stepText: houseStepText(kind),
  }
}
