import { computed, shallowRef } from 'vue'
import type { Doodle, DoodleLabel, PhotoPosition, DoodleStroke } from './doodle'

const EMPTY: Doodle = { strokes: [], labels: [], isWiped: false }

/** Holds the strokes and labels that the user has drawn. */
export function useDoodleState() {
  const doodle = shallowRef<Doodle>(EMPTY)
  const change = (fields: Partial<Doodle>) => {
    doodle.value = { ...doodle.value, ...fields }
  }
  const replace = (label: DoodleLabel, fields: Partial<DoodleLabel>) =>
    change({ labels: doodle.value.labels.map((each) => (each === label ? { ...label, ...fields } : each)) })

  return {
    doodle: computed(() => doodle.value),
    addStroke: (stroke: DoodleStroke) => change({ strokes: [...doodle.value.strokes, stroke] }),
    addLabel: (label: DoodleLabel) => change({ labels: [...doodle.value.labels, label] }),
    moveLabel: (label: DoodleLabel, to: PhotoPosition) => replace(label, to),
    writeLabel: (label: DoodleLabel, written: Pick<DoodleLabel, 'text' | 'color'>) => replace(label, written),
    dropLabel: (label: DoodleLabel) => change({ labels: doodle.value.labels.filter((each) => each !== label) }),
    wipe: () => {
      doodle.value = { ...EMPTY, isWiped: true }
    },
  }
}
