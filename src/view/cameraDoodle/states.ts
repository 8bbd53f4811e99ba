import { computed, shallowRef } from 'vue'
import type { Doodle, Label, Point, Stroke } from './doodle'

const EMPTY: Doodle = { strokes: [], labels: [], isWiped: false }

/** What has been drawn, with every earlier state of it. */
export function useStates() {
  const states = shallowRef<readonly Doodle[]>([EMPTY])
  const doodle = computed(() => states.value.at(-1)!)
  const change = (fields: Partial<Doodle>) => { states.value = [...states.value, { ...doodle.value, ...fields }] }

  return {
    doodle,
    isChanged: computed(() => states.value.length > 1),
    addStroke: (stroke: Stroke) => change({ strokes: [...doodle.value.strokes, stroke] }),
    moveLabel: (label: Label, to: Point) =>
      change({ labels: doodle.value.labels.map((each) => (each === label ? { ...label, ...to } : each)) }),
    /** Puts the label on top, in place of its earlier text; without a text it goes. */
    writeLabel(written: Label, earlier: Label | null = null) {
      const others = doodle.value.labels.filter((each) => each !== earlier)
      const labels = written.text.trim() ? [...others, written] : others
      if (earlier || labels !== others) change({ labels })
    },
    dropLabel: (label: Label) => change({ labels: doodle.value.labels.filter((each) => each !== label) }),
    wipe: () => change({ ...EMPTY, isWiped: true }),
    undo: () => { states.value = states.value.slice(0, -1) },
  }
}
