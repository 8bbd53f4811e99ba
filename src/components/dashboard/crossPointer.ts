import type { Plugin } from 'chart.js'

/**
 * Draws two dashed lines that cross at the finger: one through the nearest category, one at the height of the touch.
 */
export function createCrossPointerPlugin(color: string): Plugin {
  let height: number | null = null
  return {
    id: 'crossPointer',
    afterEvent(_, args) {
      const next = args.inChartArea && args.event.type !== 'mouseout' ? args.event.y : null
      if (next === height) return
      height = next
      args.changed = true
    },
    afterDatasetsDraw(drawing) {
      const [active] = drawing.getActiveElements()
      if (!active || height === null) return
      const {
        ctx: context,
        chartArea: { left, right, top, bottom },
      } = drawing
      context.save()
      context.strokeStyle = color
      context.lineWidth = 1
      context.setLineDash([4, 4])
      context.beginPath()
      context.moveTo(active.element.x, top)
      context.lineTo(active.element.x, bottom)
      context.moveTo(left, height)
      context.lineTo(right, height)
      context.stroke()
      context.restore()
    },
  }
}
