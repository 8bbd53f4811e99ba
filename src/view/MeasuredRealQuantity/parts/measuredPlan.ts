import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import type { MeasureItem, MeasuringParty } from '@/services/measuredQuantity'
import {
  deleteMeasuredPointDrafts,
  saveMeasuredPointDrafts,
  mustQueueMeasuredPoints,
  type MeasurePlanContents,
  readMeasureServerIds,
  readMeasurePlan,
  readMeasureSubItems,
  readStoredCounts,
  parsePointValues,
  parseSeenPointValues,
} from '@/services/measuredQuantity/planPoints'
import {
  type MeasuredFloorOrRoom,
  MEASURED_POINT_STATUS,
  createPlanMeasureRecord,
  joinPlanMeasurements,
  type KnownMeasurement,
  markPointValueAsStored,
  type PlanMeasurement,
  type StoredPointValue,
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

const withSeenValues = (known: KnownMeasurement, values: readonly StoredPointValue[]): KnownMeasurement => ({
  ...known,
  seen: [...known.seen, ...values],
})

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
  /** The points as text, as they were when they were last read, sent or saved as drafts. */
  let kept = '[]'
  /** The points as text, as they were when they were last read or sent; null once the phone tries to send them. */
  let opened: string | null = '[]'
  let newest = 0

  const measurement = (): PlanMeasurement => {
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
  const selection = (items: PlanMeasurement['subItems'] = chosen.value) => ({
    part,
    party,
    measureItemId: item.MeasureItemID,
    subItems: items.map(({ MeasureItemID }) => MeasureItemID),
  })
  const text = () => JSON.stringify(points.value)
  /** The measurement that the next request sends, with the drafts of sub-items that the plan doesn't show. */
  const outgoing = shallowRef(measurement())

  /** Whether the phone had a draft of this sub-item when the plan was read: new points, or the deletion of earlier ones. */
  const hadDraft = ({ MeasureItemID }: MeasureItem) =>
    contents.value.unsent.some(
      (row) =>
        row.MeasureItemID === MeasureItemID &&
        !row.missionStatus &&
        (row.Total || parseSeenPointValues([row]).length > 0),
    )
  /** Sub-items that aren't chosen but have drafts: the plan doesn't show their points. */
  const otherDraftedSubItems = computed(() =>
    subItems.value.filter((item) => !chosen.value.includes(item) && hadDraft(item)),
  )

  async function keep() {
    const now = text()
    if (now === kept) return
    if (now !== opened || chosen.value.some(hadDraft)) await saveMeasuredPointDrafts(measurement())
    // The user has set a point and removed it again: without this, its draft would count as unsent work.
    else await deleteMeasuredPointDrafts(measurement())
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
    opened = kept = text()
  }

  /** Collects what to send: the points on the plan and, unless `isAlone`, the drafts of other sub-items. */
  async function collectOutgoing(isAlone: boolean) {
    const own = measurement()
    const subItems = isAlone ? [] : otherDraftedSubItems.value
    outgoing.value = subItems.length
      ? joinPlanMeasurements(own, {
          ...own,
          subItems,
          ...(await readMeasurePlan(selection(subItems), own.known.MeasureID)),
        })
      : own
  }

  /**
   * Call it after the points were sent. Reads their ids from the phone's copy of the record, and marks their values as
   * stored on the server.
   */
  async function settle(MeasureID: string | null) {
    opened = kept = text()
    const ids = await readMeasureServerIds(selection(), MeasureID)
    const { known, unsent } = contents.value
    const sentIds = new Set(outgoing.value.subItems.map(({ MeasureItemID }) => MeasureItemID))
    contents.value = {
      ...contents.value,
      unsent: unsent.filter(({ MeasureItemID }) => !sentIds.has(MeasureItemID)),
      known: { ...known, ...ids, seen: known.seen.map(markPointValueAsStored) },
    }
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
    otherDraftedSubItems,
    outgoing,
    keep,
    show,
    collectOutgoing,
    settle,
    mustWait: () => mustQueueMeasuredPoints(selection(outgoing.value.subItems)),
    storedCounts: () => readStoredCounts(selection(outgoing.value.subItems)),
    hasChanged: () => text() !== kept,
    /** Whether the phone has drafts of points on this plan. */
    hasDrafts: () => kept !== opened || subItems.value.some(hadDraft),
    /** Saves the drafts and the values being sent, so that both are known after a restart. */
    keepSent: () => saveMeasuredPointDrafts(outgoing.value),
    /**
     * Creates the record to send, and remembers its values. Otherwise a point that the user deletes after a lost
     * response could come back from the server.
     */
    record(key: number) {
      opened = null
      const record = createPlanMeasureRecord(outgoing.value, key)
      const values = parsePointValues(record.MeasurePointsDetailList)
      contents.value = { ...contents.value, known: withSeenValues(contents.value.known, values) }
      outgoing.value = { ...outgoing.value, known: withSeenValues(outgoing.value.known, values) }
      return record
    },
    async open() {
      subItems.value = await readMeasureSubItems(item.MeasureItemID)
      await show(subItems.value.slice(0, 1))
    },
  }
}

export type MeasuredPlan = ReturnType<typeof useMeasuredPlan>
