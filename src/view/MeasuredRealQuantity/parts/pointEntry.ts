import { reactive, ref, shallowRef } from 'vue'
import type { PlanPlace } from '@/components/planMarks'
import type { MeasureChildItem } from '@/services/measuredQuantity'
import {
  createCompletePoint,
  isPointComplete,
  type KeypadKey,
  type MeasuredPoint,
  MEASURED_POINT_STATUS,
  type PointValue,
  valueAfterKeypadKey,
} from '@/services/measuredQuantity/points'
import { ONE_VALUE_PER_POINT } from '@/services/measuredQuantity/rules'

/**
 * The child items that are measured at a point. `method` says whether a point needs the values of all child items, or
 * of only one.
 */
export interface ChildItemsToMeasure {
  childItems: readonly MeasureChildItem[]
  method: number | null | undefined
}

const isZero = ({ num }: PointValue) => Number(num) === 0

/** The points on a plan. The user enters the values of one point at a time on the keypad. */
export function useMeasuredPointEntry(measured: () => ChildItemsToMeasure) {
  const points = shallowRef<readonly MeasuredPoint[]>([])
  /** The point whose values the user is entering. */
  const current = shallowRef<MeasuredPoint | null>(null)
  const values = ref<PointValue[]>([])
  const focus = ref(0)
  /** Index of the chosen child item, if a point needs only one value. Stays the same for the next point. */
  const tab = ref(0)

  const isSingle = () => measured().method === ONE_VALUE_PER_POINT
  const inFocus = () => (isSingle() ? tab.value : focus.value)

  function begin(point: MeasuredPoint) {
    const { childItems } = measured()
    const enteredValues = new Map(point.list.map((value) => [value.MeasureChildItemID, value]))
    // A point that was measured with fewer child items keeps only these: otherwise it would never be complete again.
    const asked = point.list.length && !isSingle() ? point.list : childItems
    values.value = asked.map((item) => ({ ...item, num: enteredValues.get(item.MeasureChildItemID)?.num ?? '' }))
    focus.value = 0
    current.value = point
  }

  /** Closes the current point and returns it. If it lacks values, removes it and returns null. */
  function close(): MeasuredPoint | null {
    const point = current.value
    if (!point) return null
    const done = createCompletePoint(point, values.value, measured().method)
    points.value = points.value.flatMap((each) => (each === point ? (done ?? []) : each))
    current.value = null
    return done
  }

  function confirm() {
    const next = isSingle() ? undefined : values.value[focus.value + 1]
    // Closes the point after its last value, or early if it is complete and the next value isn't 0.
    if (!next || (!isZero(next) && isPointComplete(values.value, measured().method))) close()
    else focus.value++
  }

  return reactive({
    points,
    current,
    values,
    tab,
    close,
    /** Index of the value that the keypad changes. */
    get focus() {
      return inFocus()
    },
    get isSingle() {
      return isSingle()
    },
    /** Whether the current point lacks a value. Closing it would remove it. */
    get isIncomplete() {
      return current.value !== null && !isPointComplete(values.value, measured().method)
    },

    show(shown: readonly MeasuredPoint[]) {
      points.value = shown
      current.value = null
      tab.value = 0
    },

    place({ left, top }: PlanPlace) {
      close()
      const point: MeasuredPoint = { left, top, Status: MEASURED_POINT_STATUS.BEGUN, list: [] }
      points.value = [...points.value, point]
      begin(point)
    },

    /** Opens the tapped point, to change its values. If the point is new and still being entered, closes it instead. */
    open(point: MeasuredPoint) {
      const isCurrent = point === current.value
      const closed = close()
      const kept = isCurrent ? closed : point
      if (point.Status !== MEASURED_POINT_STATUS.BEGUN && kept) begin(kept)
    },

    choose(place: number) {
      if (isSingle()) tab.value = place
      else focus.value = place
    },

    press(key: KeypadKey) {
      const value = values.value[inFocus()]
      if (!value) return
      value.num = valueAfterKeypadKey(value.num, key)
      if (key === 'done') confirm()
    },
  })
}

export type MeasuredPointEntry = ReturnType<typeof useMeasuredPointEntry>
