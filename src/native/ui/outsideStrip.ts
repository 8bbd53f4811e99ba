import type { NativeDrawing, NativeViewDescription } from '@shell'
import { TEXT_COLOR, WHITE } from '@/style/colors'

const TITLE = '外部网页'
const drawing = (text: string, textCutAtStart?: string): NativeDrawing => ({
  kind: 'text',
  text,
  textCutAtStart,
  color: TEXT_COLOR,
  size: '14px',
})

/**
 * A bar that says that a page isn't part of the application. Names the page's host until the page may have led to
 * another page. Without `host` the bar appears only then.
 */
export const createOutsidePageBar = (left: number, host?: string): NativeViewDescription => ({
  id: 'nview_webhost',
  box: { left, top: 0, width: `calc(100% - ${left}px)`, height: 50 },
  background: WHITE,
  ...(host && { drawings: [drawing(`${TITLE}：`, host)] }),
  drawingsAfterLeaving: [drawing(TITLE)],
})
