interface Box {
  top: number
  left: number
  width: number
  height: number
}

const GAP = 16

/** The panel opens towards the middle of the screen, level with the anchor's outer edge. Distances in px. */
export function placeBeside({ top, left, width, height }: Box, screen: { width: number; height: number }) {
  const middle = `${width / 2}px`
  return {
    above: top > screen.height / 2,
    style: {
      ...(left > screen.width / 2
        ? { right: `${screen.width - left - width}px`, '--arrow-right': middle }
        : { left: `${left}px`, '--arrow-left': middle }),
      ...(top > screen.height / 2 ? { bottom: `${screen.height - top + GAP}px` } : { top: `${top + height + GAP}px` }),
    },
  }
}
