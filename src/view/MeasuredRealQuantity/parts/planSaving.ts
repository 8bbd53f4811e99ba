import { ref } from 'vue'
import { shell } from '@shell'
import { isBackPressed } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { forgetAgreements } from '@/app/mobileData'
import { answerTo } from '@/components/chooser'
import type { Sending } from '@/components/form/sending'
import { chooseWay } from '@/components/form/way'
import { NativeUtil } from '@/native'
import { forgetDrafts, queueMeasurement } from '@/services/measuredQuantity/planPoints'
import { POINT } from '@/services/measuredQuantity/points'
import { MeasurePointsService } from '@/services/measuredQuantity/pointsService'
import type { MeasuredPlan } from './measuredPlan'

const { REFRESH_LIST, BACK_BUTTON, CHECK_UPLOADED } = EventUtil.ENUMS
/** What the form for a problem begins with: where the measured values are out of tolerance. */
function handOver({ part, item, chosen, points }: MeasuredPlan, CheckBatchID: string | null, path: string) {
  const [subItem] = chosen.value
  NativeUtil.session(
    'realQuantityCheckProblem',
    JSON.stringify({
      selectRoomArr: part,
      CheckBatchID,
      ProjectPicUrl: part.FloorImg,
      checkItemID: subItem!.MeasureItemID,
      checkPointList: points.value
        .filter(({ Status }) => Status === POINT.BURST)
        .map(({ left, top }) => ({ left, top })),
      checkItemName: `${item.MeasureItemName}-${subItem!.MeasureItemName}`,
    }),
  )
  NativeUtil.openPage('realQuantityCheckProblemAdd', { path })
}

/** Keeps what isn't sent when the user goes back. */
function guardPoints(plan: MeasuredPlan, { ended }: Sending) {
  let hasFailed = false

  async function leave() {
    try {
      await plan.keep()
    } catch (error) {
      shell.toast('保存失败')
      logFailure(error)
      // Whoever still wants to leave isn't held.
      if (!hasFailed) return void (hasFailed = true)
    }
    ended.value = true
    EventUtil.trigger(BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (!isBackPressed() || ended.value) return
    plan.entry.close()
    if (!plan.hasChanged()) return
    event.preventDefault()
    void leave()
  }
  useEvent(BACK_BUTTON, guard)
}

/** How a measurement leaves the plan. `path` is the page that shows what has become of it. */
export function usePlanSaving(plan: MeasuredPlan, tasks: Sending, { path, key }: { path: string; key: number }) {
  /** The question before sending is open. */
  const isAsking = ref(false)
  const notifies = ref(false)
  let isChoosing = false
  guardPoints(plan, tasks)

  async function send() {
    const record = plan.record(key)
    await plan.keepSent().catch(logFailure)
    const saved = await tasks
      .send(() => MeasurePointsService.SaveMeasure(record))
      .catch((failure: unknown) => {
        // Where it didn't go through, the user may rather leave it to the next synchronisation.
        forgetAgreements()
        throw failure
      })
    const MeasureID = saved?.MeasureModel?.MeasureID ?? record.MeasureModel.MeasureID ?? null
    // What is measured from now on is news.
    key = Date.now()
    await forgetDrafts(record).catch(logFailure)
    await plan.settle(MeasureID)
    if (!notifies.value) return tasks.end('sent', '上传数据成功!')
    shell.toast('上传数据成功!')
    notifies.value = false
    NativeUtil.triggerIn(path, REFRESH_LIST)
    handOver(plan, MeasureID, path)
  }

  async function queue() {
    await queueMeasurement(plan.record(key))
    NativeUtil.triggerIn('index', CHECK_UPLOADED)
    tasks.end('queued', '已保存为待上传')
  }

  const way = async () => ((await plan.mustWait()) ? 'queue' : chooseWay(true))

  return {
    isAsking,
    notifies,
    async save() {
      if (!plan.contents.value.childItems.length || isChoosing || isAsking.value || tasks.busy.value) return
      plan.entry.close()
      isChoosing = true
      const chosen = await way().finally(() => {
        isChoosing = false
      })
      if (chosen === 'send') isAsking.value = true
      if (chosen === 'queue') await tasks.run(queue, '保存失败')
    },
    /** The request layer says why it has failed; the points stay. */
    confirm: () => tasks.run(send, () => undefined),
  }
}

export const answerOpener = (path: string) => () => answerTo(path, REFRESH_LIST)
