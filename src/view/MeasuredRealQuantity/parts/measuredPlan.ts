import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import type { MeasureItem, Party } from '@/services/measuredQuantity'
import {
  hasWaiting,
  keepPoints,
  mustWait,
  type PlanContents,
  readIds,
  readPlan,
  readSubItems,
  valuesIn,
} from '@/services/measuredQuantity/planPoints'
import { type MeasuredPart, POINT, recordOf, storedValue } from '@/services/measuredQuantity/points'
import { currentProject } from '@/services/projects'
import { usePointEntry } from './pointEntry'

/** As the chooser of places hands it over. */
export interface PlanWish {
  selectRoomArr: MeasuredPart
  selectMeasureItem: Pick<MeasureItem, 'MeasureItemID' | 'MeasureItemName'>
}

/** A pause in the work, in ms, after which the points are kept on the phone. */
const PAUSE = 400

const NOTHING: PlanContents = {
  childItems: [],
  planned: [],
  points: [],
  unsent: [],
  known: { MeasureID: null, detailIds: new Map(), pointIds: new Map(), draftKeys: new Map(), seen: [] },
}

/** The points that a party measures on one plan, for the sub-items that are chosen. */
export function useMeasuredPlan(
  { selectRoomArr: part, selectMeasureItem: item }: PlanWish,
  party: Party,
  /** The points are on their way; a draft would come back beside them. */
  isLeaving: () => boolean,
) {
  const { ProID = '', ProName = '' } = currentProject() ?? {}
  const subItems = shallowRef<MeasureItem[]>([])
  const chosen = shallowRef<readonly MeasureItem[]>([])
  const contents = shallowRef(NOTHING)
  const entry = usePointEntry(() => ({
    childItems: contents.value.childItems,
    method: chosen.value[0]?.MeasurementMethod,
  }))
  const points = computed(() => entry.points.filter(({ Status }) => Status !== POINT.BEGUN))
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
    item: item.MeasureItemID,
    subItems: items.map(({ MeasureItemID }) => MeasureItemID),
  })
  const text = () => JSON.stringify(points.value)

  /** What the next saving leaves on the phone, or takes the place of. */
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
      ...(hasWaiting(unsent, selection().subItems)
        ? [{ text: '这里有测点待上传，再次保存会替换它们', loses: true }]
        : []),
      ...(others.length
        ? [{ text: `另有测点未提交：${others.map(({ MeasureItemName }) => MeasureItemName).join('、')}` }]
        : []),
    ]
  })

  /** Keeps what has changed as a draft. */
  async function keep() {
    const now = text()
    if (now === kept) return
    await keepPoints(measurement())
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
    const next = await readPlan(selection(items), contents.value.known.MeasureID)
    if (turn !== newest) return
    chosen.value = items
    contents.value = next
    entry.show(next.points)
    kept = text()
  }

  /** The points are with the server now, and no draft any more. */
  async function settle(MeasureID: string | null) {
    kept = text()
    const ids = await readIds(selection(), MeasureID)
    const { known } = contents.value
    contents.value = { ...contents.value, known: { ...known, ...ids, seen: known.seen.map(storedValue) } }
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  // A killed browser loses nothing but the last moment.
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
    mustWait: () => mustWait(selection()),
    hasChanged: () => text() !== kept,
    /** With all that may have reached the server: a phone that stops meanwhile goes on from here. */
    keepSent: () => keepPoints(measurement()),
    /** As it is sent now. It may arrive without an answer: what is taken away from then on must not come back. */
    record(key: number) {
      const record = recordOf(measurement(), key)
      const { known } = contents.value
      contents.value = {
        ...contents.value,
        known: { ...known, seen: [...known.seen, ...valuesIn(record.MeasurePointsDetailList)] },
      }
      return record
    },
    async open() {
      subItems.value = await readSubItems(item.MeasureItemID)
      await show(subItems.value.slice(0, 1))
    },
  }
}

export type MeasuredPlan = ReturnType<typeof useMeasuredPlan>
