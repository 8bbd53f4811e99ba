import { ref } from 'vue'
import { shell } from '@shell'
import { isBackEventFromUser } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { forgetMobileDataAgreements } from '@/app/mobileData'
import { returnResultTo } from '@/components/chooser'
import type { Sending } from '@/components/form/sending'
import { chooseSendingWay } from '@/components/form/way'
import { NativeUtil } from '@/native'
import { runWithWaitingLayer } from '@/native/waiting'
import type { LocalMeasure, MeasureDetail } from '@/services/measuredQuantity'
import { deleteMeasuredPointDrafts, queueMeasurement } from '@/services/measuredQuantity/planPoints'
import { hasTypedCounts, MEASURED_POINT_STATUS, type StoredCounts } from '@/services/measuredQuantity/points'
import { MeasurePointsService } from '@/services/measuredQuantity/pointsService'
import { fetchStoredMeasure, withSeenSubItems } from '@/services/measuredQuantity/storedRecord'
import type { MeasuredPlan } from './measuredPlan'
import { askToReplace } from './measureForm'

const { REFRESH_LIST, BACK_BUTTON, CHECK_UPLOADED } = EventUtil.ENUMS

/** Opens the form for a problem, with marks where values are out of tolerance. `subItems`: those with such values. */
function openProblemForm(
  { part, item, outgoing }: MeasuredPlan,
  subItems: readonly MeasureDetail[],
  CheckBatchID: string | null,
  path: string,
) {
  NativeUtil.session(
    'realQuantityCheckProblem',
    JSON.stringify({
      selectRoomArr: part,
      CheckBatchID,
      ProjectPicUrl: part.FloorImg,
      checkItemID: subItems[0]!.MeasureItemID,
      checkPointList: outgoing.value.points
        .filter(({ Status }) => Status === MEASURED_POINT_STATUS.BURST)
        .map(({ left, top }) => ({ left, top })),
      checkItemName: `${item.MeasureItemName}-${subItems.map(({ MeasureItemName }) => MeasureItemName).join('、')}`,
    }),
  )
  NativeUtil.openPage('realQuantityCheckProblemAdd', { path })
}

/** Saves unsent points on the phone when the user goes back, and tells him that they aren't sent. */
function guardPoints(plan: MeasuredPlan, { ended }: Sending) {
  let hasFailed = false

  async function leave() {
    try {
      await plan.keep()
      if (plan.hasDrafts()) shell.toast('测点已保存在手机上，在平面图上点“保存”才会提交')
    } catch (error) {
      shell.toast('保存失败')
      logFailure(error)
      // Keeps the page open only after the first failure: a full phone must not trap the user here.
      if (!hasFailed) return void (hasFailed = true)
    }
    ended.value = true
    EventUtil.trigger(BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (!isBackEventFromUser() || ended.value) return
    plan.entry.close()
    if (!plan.hasChanged() && !plan.hasDrafts()) return
    event.preventDefault()
    void leave()
  }
  useEvent(BACK_BUTTON, guard)
}

/**
 * Sends a measurement, or stores it for the next synchronisation. Afterwards the page `path` reloads. `key` is the
 * first record's `saveLocalTime`.
 */
export function useMeasuredPlanSaving(
  plan: MeasuredPlan,
  tasks: Sending,
  { path, key }: { path: string; key: number },
) {
  /** True while the page asks the user whether to send the measurement. */
  const isAsking = ref(false)
  const notifies = ref(false)
  let isChoosing = false
  /** True once the user has refused to replace typed counts. Only the chosen sub-items are sent then. */
  let hasRefused = false
  guardPoints(plan, tasks)

  /**
   * Creates the record to send, and saves its points as drafts. Then reads what is stored for the same place. Returns
   * null if the points would replace counts that were typed in, and the user refuses.
   */
  async function prepare<Stored extends StoredCounts | null>(read: (record: LocalMeasure) => Promise<Stored>) {
    const record = plan.record(key)
    await plan.keepSent().catch(logFailure)
    const stored = await runWithWaitingLayer(() => read(record))
    const typed = record.MeasureDetailList.filter(
      ({ MeasureItemID, Total }) => Total && hasTypedCounts(stored ?? {}, MeasureItemID),
    )
    if (!typed.length || (await askToReplace()))
      return { record: { ...record, seen: withSeenSubItems(null, typed) }, stored }
    hasRefused = true
    return null
  }

  async function send() {
    const prepared = await prepare(fetchStoredMeasure)
    if (!prepared) return
    const { record, stored } = prepared
    const saved = await tasks.send(() => MeasurePointsService.SaveMeasure(record, stored))
    const MeasureID = saved?.MeasureModel?.MeasureID ?? record.MeasureModel.MeasureID ?? null
    // The record has arrived. The next one gets its own key, or the server would take it for a repetition.
    key = Date.now()
    await deleteMeasuredPointDrafts(plan.outgoing.value).catch(logFailure)
    await plan.settle(MeasureID)
    const outOfTolerance = record.MeasureDetailList.filter(({ Burst }) => Burst)
    if (!notifies.value || !outOfTolerance.length) return tasks.end('sent', '上传数据成功!')
    shell.toast('上传数据成功!')
    notifies.value = false
    NativeUtil.triggerIn(path, REFRESH_LIST)
    openProblemForm(plan, outOfTolerance, MeasureID, path)
  }

  async function queue() {
    const prepared = await prepare(plan.storedCounts)
    if (!prepared) return
    await queueMeasurement(prepared.record)
    NativeUtil.triggerIn('index', CHECK_UPLOADED)
    tasks.end('queued', '已保存为待上传')
  }

  async function way() {
    await plan.collectOutgoing(hasRefused)
    return (await plan.mustWait()) ? 'queue' : chooseSendingWay(true)
  }

  return {
    isAsking,
    notifies,
    async save() {
      if (!plan.contents.value.childItems.length || isChoosing || isAsking.value || tasks.busy.value) return
      if (plan.entry.isIncomplete) return shell.toast('请填写完整！')
      plan.entry.close()
      isChoosing = true
      const chosen = await way().finally(() => {
        isChoosing = false
      })
      if (chosen === 'send') isAsking.value = true
      if (chosen === 'queue') await tasks.run(queue, '保存失败')
    },
    /** Sends the points. After a failure they stay, and the request layer has already shown the reason. */
    confirm: () =>
      tasks.run(
        () =>
          send().catch((failure: unknown) => {
            // Asks about mobile data again next time: after a failure the user may prefer to send later.
            forgetMobileDataAgreements()
            throw failure
          }),
        () => undefined,
      ),
  }
}

export const closeAndReloadOpener = (path: string) => () => returnResultTo(path, REFRESH_LIST)
