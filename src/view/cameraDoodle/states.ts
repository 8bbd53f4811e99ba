import { computed, shallowRef } from 'vue'
import type { Doodle, Label, Point, Stroke } from './doodle'

const EMPTY: Doodle = { strokes: [], labels: [], isWiped: false }

/** Holds the strokes and labels that the user has drawn. */
export function useDoodleState() {
  const doodle = shallowRef<Doodle>(EMPTY)
  const change = (fields: Partial<Doodle>) => {
    doodle.value = { ...doodle.value, ...fields }
  }
  const replace = (label: Label, fields: Partial<Label>) =>
    change({ labels: doodle.value.labels.map((each) => (each === label ? { ...label, ...fields } : each)) })

  return {
    doodle: computed(() => doodle.value),
    addStroke: (stroke: Stroke) => change({ strokes: [...doodle.value.strokes, stroke] }),
    addLabel: (label: Label) => change({ labels: [...doodle.value.labels, label] }),
    moveLabel: (label: Label, to: Point) => replace(label, to),
    writeLabel: (label: Label, written: Pick<Label, 'text' | 'color'>) => replace(label, written),
    dropLabel: (label: Label) => change({ labels: doodle.value.labels.filter((each) => each !== label) }),
    wipe: () => {
      doodle.value = { ...EMPTY, isWiped: true }
    },
  }
}
