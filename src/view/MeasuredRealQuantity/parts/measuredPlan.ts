import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import type { MeasureItem, MeasuringParty } from '@/services/measuredQuantity'
import {
  hasMeasuredPointsToSend,
  saveMeasuredPointDrafts,
  mustQueueMeasuredPoints,
  type MeasurePlanContents,
  readMeasureServerIds,
  readMeasurePlan,
  readMeasureSubItems,
  readStoredCounts,
  parsePointValues,
} from '@/services/measuredQuantity/planPoints'
import {
  type MeasuredFloorOrRoom,
  MEASURED_POINT_STATUS,
  createPlanMeasureRecord,
  markPointValueAsStored,
} from '@/services/measuredQuantity/points'
import { currentProject } from '@/services/projects'
import { useMeasuredPointEntry } from './pointEntry'

/** The chosen floor or room and the item to measure, as the previous page passes them on. */
export interface MeasuredPlanTarget {
  selectRoomArr: MeasuredFloorOrRoom
  selectMeasureItem: Pick<MeasureItem, 'MeasureItemID' | 'MeasureItemName'>
}

/** In ms. The points are saved on the phone after this time without a change. */
const PAUSE = 400

const NOTHING: MeasurePlanContents = {
  childItems: [],
  planned: [],
  points: [],
  unsent: [],
  known: { MeasureID: null, detailIds: new Map(), pointIds: new Map(), draftKeys: new Map(), seen: [] },
}

/** The points that a party measures on a plan, for the chosen sub-items. Changes are saved on the phone as drafts. */
export function useMeasuredPlan(
  { selectRoomArr: part, selectMeasureItem: item }: MeasuredPlanTarget,
  party: MeasuringParty,
  /**
   * Returns true while the points are being sent or the page closes: a draft saved then would later show the points a
   * second time.
   */
  isLeaving: () => boolean,
) {
  const { ProID = '', ProName = '' } = currentProject() ?? {}
  const subItems = shallowRef<MeasureItem[]>([])
  const chosen = shallowRef<readonly MeasureItem[]>([])
  const contents = shallowRef(NOTHING)
  const entry = useMeasuredPointEntry(() => ({
    childItems: contents.value.childItems,
    method: chosen.value[0]?.MeasurementMethod,
  }))
  const points = computed(() => entry.points.filter(({ Status }) => Status !== MEASURED_POINT_STATUS.BEGUN))
  let kept = '[]'
  let newest = 0

  const measurement = () => {
    const { childItems, known } = contents.value
    return {
      part,
      project: { ProID, ProName },
      party,
      item,
      subItems: chosen.value,
      childItems,
      points: points.value,
      known,
    }
  }
  const selection = (items = chosen.value) => ({
    part,
    party,
    measureItemId: item.MeasureItemID,
    subItems: items.map(({ MeasureItemID }) => MeasureItemID),
  })
  const text = () => JSON.stringify(points.value)

  /**
   * Warns if the next saving replaces points that wait for their upload. Also names other sub-items whose points are
   * still drafts.
   */
  const notices = computed(() => {
    const { unsent } = contents.value
    const others = subItems.value.filter(
      (item) =>
        !chosen.value.includes(item) &&
        unsent.some(
          ({ MeasureItemID, missionStatus, Total }) => MeasureItemID === item.MeasureItemID && !missionStatus && Total,
        ),
    )
    return [
      ...(hasMeasuredPointsToSend(unsent, selection().subItems)
        ? [{ text: '这里有测点待上传，再次保存会替换它们', loses: true }]
        : []),
      ...(others.length
        ? [{ text: `另有测点未提交：${others.map(({ MeasureItemName }) => MeasureItemName).join('、')}` }]
        : []),
    ]
  })

  async function keep() {
    const now = text()
    if (now === kept) return
    await saveMeasuredPointDrafts(measurement())
    kept = now
  }

  async function show(items: readonly MeasureItem[]) {
    if (!items.length) return shell.toast('至少选择一个实测项')
    const turn = ++newest
    entry.close()
    try {
      await keep()
    } catch (error) {
      logFailure(error)
      return shell.toast('保存失败')
    }
    const next = await readMeasurePlan(selection(items), contents.value.known.MeasureID)
    if (turn !== newest) return
    chosen.value = items
    contents.value = next
    entry.show(next.points)
    kept = text()
  }

  /**
   * Call it after the points were sent. Reads their ids from the phone's copy of the record, and marks their values as
   * stored on the server.
   */
  async function settle(MeasureID: string | null) {
    kept = text()
    const ids = await readMeasureServerIds(selection(), MeasureID)
    const { known } = contents.value
    contents.value = { ...contents.value, known: { ...known, ...ids, seen: known.seen.map(markPointValueAsStored) } }
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  // Saves the points at every pause, so that little is lost if the browser is killed.
  watch(points, () => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (!isLeaving()) keep().catch(logFailure)
    }, PAUSE)
  })
  onScopeDispose(() => clearTimeout(timer))
  onScopeDispose(onLoginEnd(keep))

  return {
    part,
    item,
    subItems,
    chosen,
    contents,
    entry,
    points,
    notices,
    keep,
    show,
    settle,
    mustWait: () => mustQueueMeasuredPoints(selection()),
    storedCounts: () => readStoredCounts(selection()),
    hasChanged: () => text() !== kept,
    /** Saves the drafts and the values being sent, so that both are known after a restart. */
    keepSent: () => saveMeasuredPointDrafts(measurement()),
    /**
     * Creates the record to send, and remembers its values. Otherwise a point that the user deletes after a lost
     * response could come back from the server.
     */
    record(key: number) {
      const record = createPlanMeasureRecord(measurement(), key)
      const { known } = contents.value
      contents.value = {
        ...contents.value,
        known: { ...known, seen: [...known.seen, ...parsePointValues(record.MeasurePointsDetailList)] },
      }
      return record
    },
    async open() {
      subItems.value = await readMeasureSubItems(item.MeasureItemID)
      await show(subItems.value.slice(0, 1))
    },
  }
}

export type MeasuredPlan = ReturnType<typeof useMeasuredPlan>
