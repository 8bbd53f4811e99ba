import { useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { type CheckItemNode, MEASURED_SCORING_TYPE } from '@/services/specialInspection'
import type { InspectionPage } from './inspection'

const pagePath = 'specialInspection'
/** Events by which the opened pages report changed results and problems to the inspection page. */
const REFRESH_LIST_KEY = '_s_i_r_l_'
const REFRESH_PROBLEM_NUMBER_KEY = '_s_i_r_p_n_'
/** Session keys under which the opened pages find the item and the batch. */
const TO_DETAIL_SESSION_KEY = '_s_i_t_d_s_'
const TO_PROBLEM_ADD_SESSION_KEY = '_s_i_t_p_a_s_'

/** The data that the page of an item receives: the item with its result, and ids of its class and batch. */
export type CheckItemPageData = ReturnType<typeof handOverOf>

function handOverOf(
  { currentBatch, currentClass, comprehensiveGroup, jurisdiction, isRead }: InspectionPage,
  node: CheckItemNode,
) {
  const batch = currentBatch.value!
  const { InspectionTemplateChildID, ScoringType } = currentClass.value!
  // The item's page would replace a verdict that this page hasn't read. Measurements are merged before they are sent.
  const canBeScored = Number(ScoringType) === MEASURED_SCORING_TYPE || isRead(currentClass.value!)
  const { IsOpenScore, InspectionBatchID, InspectionBatchName, CcAccountStr, CcAccountNameStr, InspectionTemplateID } =
    batch
  return {
    IsOpenScore: IsOpenScore && canBeScored,
    InspectionBatchID,
    InspectionBatchName,
    CcAccountStr,
    CcAccountNameStr,
    InspectionTemplateID,
    mainStatus: batch.Status,
    InspectionTemplateChildID,
    Status: comprehensiveGroup[InspectionTemplateChildID]?.Status ?? 0,
    ScoringType,
    jurisdiction: jurisdiction.value,
    ...node,
  }
}

/**
 * Opens the pages for drafts, items and new problems. When these report changes, reads the results or the numbers of
 * problems again.
 */
export function useInspectionSubpages(page: InspectionPage) {
  useEvent(REFRESH_LIST_KEY, () => void page.getAlreadyCheckItemData(true))
  useEvent(REFRESH_PROBLEM_NUMBER_KEY, () => void page.getProblemNumber())

  return {
    openDrafts: () =>
      NativeUtil.openPage('draftList', {
        only: 'getProblemDraft',
        CheckBatchID: page.InspectionBatchID,
        call: REFRESH_PROBLEM_NUMBER_KEY,
        parent: pagePath,
      }),
    openDetail(node: CheckItemNode) {
      NativeUtil.session(TO_DETAIL_SESSION_KEY, handOverOf(page, node))
      NativeUtil.openPage('inspectionDetail', {
        parent: pagePath,
        call: REFRESH_LIST_KEY,
        session: TO_DETAIL_SESSION_KEY,
        callProblem: REFRESH_PROBLEM_NUMBER_KEY,
      })
    },
    addProblem({ obj: { InspectionCheckItemID: CheckItemId, CheckItemName } }: CheckItemNode) {
      NativeUtil.session(TO_PROBLEM_ADD_SESSION_KEY, page.currentBatch.value)
      NativeUtil.openPage('inspectionProblemAdd', {
        CheckItemId,
        CheckItemName,
        parent: pagePath,
        session: TO_PROBLEM_ADD_SESSION_KEY,
        call: REFRESH_PROBLEM_NUMBER_KEY,
      })
    },
  }
}
