import { NativeUtil } from '@/native'
import { TITLE_COLOR } from '@/style/colors'

const DOWN = '\uE61F'

/**
 * Calls `choose` when the user taps the title bar. Returns a function that writes the sub-items and their item in the
 * title.
 */
export function drawMeasuredPlanTitle(choose: () => void) {
  const bar = NativeUtil.setNativeTitleText(' ')
  bar?.on('click', choose)
  const line = (text: string, top: string, height: string, size: string, color: string) =>
    ({ kind: 'text', text, size, color, family: 'iconfont', box: { left: '20%', width: '60%', top, height } }) as const

  return (subItems: readonly string[], item: string) => {
    bar?.clear()
    bar?.draw([
      line(`${subItems.join('、')} ${DOWN}`, '4px', '26px', '14px', '#5a6570'),
      line(item, '28px', '18px', '12px', TITLE_COLOR),
    ])
  }
}
