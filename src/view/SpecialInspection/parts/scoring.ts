import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { isOffline, warnIfOffline } from '@/app/online'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  INSPECTION_BATCH_STATUS,
  type CheckItemNode,
  InspectionBatchCancel,
  InspectionBatchComplete,
  InspectionBatchRegistrationScore,
  hasItemResult,
  createItemRegistration,
  checkItemsToScore,
  type InspectionTemplateClass,
} from '@/services/specialInspection'
import { type TaskRunner, logAndToastFailure } from './acting'
import type { InspectionPage } from './inspection'
import { askItemPoints, AWARDED_POINTS_TEXTS, DEDUCTED_POINTS_TEXTS } from './points'

/** Judges the items of the open class. The page shows a result only once the server has accepted it. */
export function useCheckItemScoring(page: InspectionPage, act: TaskRunner) {
  const { currentClass, countScore, isRead, loadResults, noteRefusal, scoredClass } = page

  /** Sends a verdict, unless the item turns out to have one: it may be a colleague's. */
  async function judge(node: CheckItemNode, part: InspectionTemplateClass, IsQualified: boolean, Deduction: number) {
    // Notes the class now: the user may open another one while the results are read.
    const place = scoredClass()
    if (!isRead(part)) await loadResults(part, true)
    if (hasItemResult(node)) return true
    await InspectionBatchRegistrationScore({
      PostContent: createItemRegistration(place, node, IsQualified, Deduction),
    })
    Object.assign(node, { IsQualified, Deduction })
    countScore(part)
    return true
  }

  /** Items whose "合格" is being sent. No layer covers the page meanwhile: the user can judge the next item at once. */
  const passing = new Map<CheckItemNode, Promise<boolean>>()
  const allPassed = async () => (await Promise.all(passing.values())).every(Boolean)

  async function qualify(node: CheckItemNode) {
    const part = currentClass.value!
    if (passing.has(node) || warnIfOffline()) return
    const passed = judge(node, part, true, 0).catch((error: unknown) => {
      logAndToastFailure(error, '提交失败')
      noteRefusal(error, part)
      return false
    })
    passing.set(node, passed)
    await passed
    passing.delete(node)
  }

  const givePoints = (texts: typeof DEDUCTED_POINTS_TEXTS, failure: string) => async (node: CheckItemNode) => {
    if (passing.has(node)) return
    const part = currentClass.value!
    const points = await askItemPoints(node.obj, texts).catch(() => null)
    if (points === null || warnIfOffline()) return
    await act(() => judge(node, part, false, points), { failure, failed: (error) => noteRefusal(error, part) })
  }

  return {
    qualify,
    allPassed,
    deduct: givePoints(DEDUCTED_POINTS_TEXTS, '扣分失败'),
    award: givePoints(AWARDED_POINTS_TEXTS, '提交失败'),
  }
}

/** Submits the open class, and revokes its submission. */
export function useInspectionClassSubmission(
  { currentBatch, currentClass, comprehensiveGroup, inspection, loadResults, followOthers }: InspectionPage,
  act: TaskRunner,
  allPassed: () => Promise<boolean>,
) {
  async function submit() {
    const [batch, part] = [currentBatch.value!, currentClass.value!]
    const { InspectionTemplateChildID, InspectionTemplateChildName, Weights, ScoringType } = part
    // Submits only after all verdicts have arrived: a submitted class takes no more.
    if (!(await runWithWaitingLayer(allPassed))) return
    const isWhole = () =>
      !part.IsMustCheck || checkItemsToScore(inspection[InspectionTemplateChildID] ?? []).every(hasItemResult)
    // Reads the results again: colleagues may have scored the missing items on their phones.
    if (!isWhole() && !isOffline()) await runWithWaitingLayer(() => loadResults(part, true)).catch(logFailure)
    if (!isWhole()) return shell.toast('所有检查项必须检查')
    if (warnIfOffline()) return
    const { InspectionBatchID, InspectionTemplateID, InspectionBatchName, InspectionTemplateName } = batch
    await act(async () => {
      const state = await InspectionBatchComplete({
        PostContent: {
          InspectionBatchID,
          InspectionTemplateID,
          InspectionTemplateChildID,
          InspectionBatchName,
          InspectionTemplateName,
          InspectionTemplateChildName,
          Weights,
          ScoringType,
          ProjectID: batch.ProID,
          ProjectName: batch.ProName,
        },
      })
      const TotalScore = state.TotalScore ? Number(state.TotalScore).toFixed(3) : state.TotalScore
      Object.assign(comprehensiveGroup[InspectionTemplateChildID]!, state, { TotalScore })
    })
  }

  async function revoke() {
    if (currentBatch.value!.Status === INSPECTION_BATCH_STATUS.FINISHED) return shell.toast('请先取消批次评分')
    const state = comprehensiveGroup[currentClass.value!.InspectionTemplateChildID]!
    const { InspectionBatchChildID = '', InspectionBatchID = '' } = state
    const task = async () => {
      state.Status = (
        await InspectionBatchCancel({ PostContent: { InspectionBatchChildID, InspectionBatchID } })
      ).Status
    }
    await act(task, { failed: followOthers })
  }

  return { submit, revoke }
}
