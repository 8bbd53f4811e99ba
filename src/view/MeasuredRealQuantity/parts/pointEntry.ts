import { reactive, ref, shallowRef } from 'vue'
import type { PlanPlace } from '@/components/planMarks'
import type { MeasureChildItem } from '@/services/measuredQuantity'
import {
  completed,
  isComplete,
  type KeypadKey,
  type MeasuredPoint,
  POINT,
  type PointValue,
  typed,
} from '@/services/measuredQuantity/points'
import { ONE_VALUE } from '@/services/measuredQuantity/rules'

/** What is measured at each point, and whether there is one value or all of them. */
export interface Measured {
  childItems: readonly MeasureChildItem[]
  method: number | null | undefined
}

const isZero = ({ num }: PointValue) => Number(num) === 0

/** Points on a plan, of which one at a time gets its values by the keypad. */
export function usePointEntry(measured: () => Measured) {
  const points = shallowRef<readonly MeasuredPoint[]>([])
  /** The point that has the keypad. */
  const current = shallowRef<MeasuredPoint | null>(null)
  const values = ref<PointValue[]>([])
  const focus = ref(0)
  /** Where each point has one value, the chosen child item; it stays chosen from point to point. */
  const tab = ref(0)

  const isSingle = () => measured().method === ONE_VALUE
  const inFocus = () => (isSingle() ? tab.value : focus.value)

  function begin(point: MeasuredPoint) {
    const { childItems } = measured()
    const known = new Map(point.list.map((value) => [value.MeasureChildItemID, value]))
    // A point of fewer child items keeps to its own, or it would never be complete again.
    const asked = point.list.length && !isSingle() ? point.list : childItems
    values.value = asked.map((item) => ({ ...item, num: known.get(item.MeasureChildItemID)?.num ?? '' }))
    focus.value = 0
    current.value = point
  }

  /** Answers what has become of the point; one without its values goes. */
  function close(): MeasuredPoint | null {
    const point = current.value
    if (!point) return null
    const done = completed(point, values.value, measured().method)
    points.value = points.value.flatMap((each) => (each === point ? (done ?? []) : each))
    current.value = null
    return done
  }

  function confirm() {
    const next = isSingle() ? undefined : values.value[focus.value + 1]
    // With another input still empty, closing would throw the point away.
    if (!next || (!isZero(next) && isComplete(values.value, measured().method))) close()
    else focus.value++
  }

  return reactive({
    points,
    current,
    values,
    tab,
    close,
    /** The place of the input that hears the keypad. */
    get focus() {
      return inFocus()
    },
    get isSingle() {
      return isSingle()
    },

    show(shown: readonly MeasuredPoint[]) {
      points.value = shown
      current.value = null
      tab.value = 0
    },

    place({ left, top }: PlanPlace) {
      close()
      const point: MeasuredPoint = { left, top, Status: POINT.BEGUN, list: [] }
      points.value = [...points.value, point]
      begin(point)
    },

    /** A tap on a point. One that is only begun is closed by it. */
    open(point: MeasuredPoint) {
      const isCurrent = point === current.value
      const closed = close()
      const kept = isCurrent ? closed : point
      if (point.Status !== POINT.BEGUN && kept) begin(kept)
    },

    choose(place: number) {
      if (isSingle()) tab.value = place
      else focus.value = place
    },

    press(key: KeypadKey) {
      const value = values.value[inFocus()]
      if (!value) return
      value.num = typed(value.num, key)
      if (key === 'done') confirm()
    },
  })
}

export type PointEntry = ReturnType<typeof usePointEntry>
