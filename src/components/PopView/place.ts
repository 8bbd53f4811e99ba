interface Box {
  top: number
  left: number
  width: number
  height: number
}

const GAP = 16

/**
 * Returns the position of a panel that opens from its anchor towards the middle of the screen. All numbers are in px.
 */
export function panelPositionBeside({ top, left, width, height }: Box, screen: { width: number; height: number }) {
  const middle = `${width / 2}px`
  const above = top > screen.height / 2
  const room = above ? top : screen.height - top - height
  return {
    above,
    style: {
      maxHeight: `${room - 2 * GAP}px`,
      ...(left > screen.width / 2
        ? { right: `${screen.width - left - width}px`, '--arrow-right': middle }
        : { left: `${left}px`, '--arrow-left': middle }),
      ...(above ? { bottom: `${screen.height - top + GAP}px` } : { top: `${top + height + GAP}px` }),
    },
  }
}
