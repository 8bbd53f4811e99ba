/*
 * Adds up problems per check item from local drafts and the server's groups, then writes the sums
 * into the leaves of the caller's tree.
 */
import { ref } from 'vue'
import { isOffline } from '@/app/online'
import {
  type CheckItemNode,
  CheckProblemGetCheckItemGroup,
  readProblemDraftsOfBatch,
  checkItemsToScore,
} from '@/services/specialInspection'

/**
 * Counts the batch's drafts of problems, and the problems on each check item, including drafts. Without a response from
 * the server it counts only drafts.
 */
export function useItemProblemCounts(CheckBatchID: string, inspection: Record<string, CheckItemNode[]>) {
  const draftNumber = ref(0)
  let newest = 0

  async function getDrafts() {
    const drafts = await readProblemDraftsOfBatch(CheckBatchID).catch(() => [])
    draftNumber.value = drafts.length
    return drafts
  }

  async function getProblemNumber() {
    const turn = ++newest
    const drafts = await getDrafts()
    const groups = !isOffline()
      ? await CheckProblemGetCheckItemGroup({ PostContent: { CheckBatchID, IsDeleted: false } }).catch(() => null)
      : null
    // A later call has started meanwhile, so this one leaves the leaves to it; otherwise a slow
    // old response could overwrite newer numbers.
    if (turn !== newest) return
    const counts = new Map<string, number>()
    // Each draft weighs 1, so two drafts and a server count of 3 for the same item give 5.
    for (const { CheckItemID, Count } of [...drafts.map((draft) => ({ ...draft, Count: 1 })), ...(groups ?? [])]) {
      counts.set(CheckItemID, (counts.get(CheckItemID) ?? 0) + Count)
    }
    for (const leaf of Object.values(inspection).flatMap(checkItemsToScore)) {
      // Items without problems are set to 0, which clears a number from an earlier call.
      leaf.ProblemNumber = counts.get(leaf.obj.InspectionCheckItemID) ?? 0
    }
  }

  return { draftNumber, getDrafts, getProblemNumber }
}
