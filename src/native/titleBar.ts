import { type NativeDrawing, type NativeText, type NativeView, shell } from '@shell'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { TITLE_COLOR, WHITE } from '@/style/colors'
import { hash } from '@/utils'

const BAR_HEIGHT = 50
const BUTTON = { top: 5, height: 40 }
const USUAL_WIDTH = 60
const ICONS = 'iconfont'
const TEXT_SIZE = '14px'
/** Replaces the text size `TEXT_SIZE` of a button: smaller on a narrow phone, so that the text fits on one line. */
const NARROW = `min(${TEXT_SIZE}, 4vw)`

export interface ButtonItem {
  /** The button's text, or a character of the icon font. */
  content: string
  btnWidth?: number
  config?: Pick<NativeText, 'size' | 'color' | 'family'>
  /** Read out by screen readers in place of an icon. */
  label?: string
  /** A short text on a red ground at the corner of the icon, such as a count. */
  badge?: string
}

const badgeOf = (text: string): NativeDrawing[] => {
  const box = { left: '50%', top: '2px', width: `${10 + text.length * 7}px`, height: '16px' }
  return [
    { kind: 'rectangle', color: '#C42C06', radius: '8px', box },
    { kind: 'text', text, color: WHITE, size: '11px', align: 'center', box },
  ]
}

const nativeViews = (kind: string) =>
  shell.views
    .current()
    .nativeViews()
    .filter(({ id }) => id.split('_')[1] === kind)

const closeAll = (kind: string) => nativeViews(kind).forEach((view) => view.close())

/** Width of the button at the right end of the title bar, in px. */
let buttonWidth = 0
/** Width kept free on each side of the title; the same on both, so that the title stays centred. */
const roomForButtons = () => (buttonWidth > USUAL_WIDTH ? `max(20%, ${buttonWidth}px)` : '20%')

const title = (text: string): NativeText => ({
  kind: 'text',
  id: 'nview_text',
  text: text || document.title,
  color: TITLE_COLOR,
  family: ICONS,
  box: { left: roomForButtons(), width: `calc(100% - 2 * ${roomForButtons()})`, top: '0', bottom: '0' },
})

export function createNativeTitleView(text = ''): NativeView {
  document.body.style.paddingTop = `${BAR_HEIGHT}px`
  return shell.views.current().addNativeView({
    id: 'nview_titleText',
    box: { left: 0, top: 0, width: '100%', height: BAR_HEIGHT },
    background: WHITE,
    drawings: [
      title(text),
      {
        kind: 'rectangle',
        id: 'nview_line',
        color: '#EEE',
        box: { left: '0', bottom: '0', width: '100%', height: '1px' },
      },
    ],
  })
}

/** Removes the title bar and the back button, for pages that draw their own header. */
export function removeNativeTitleView() {
  closeAll('titleText')
  closeAll('backbutton')
  document.body.style.paddingTop = '0'
}

export function setNativeTitleText(text = ''): NativeView | undefined {
  const [bar] = nativeViews('titleText')
  bar?.clear()
  bar?.draw([title(text)])
  return bar
}

export function backbuttonVisible(show: boolean) {
  const [button] = nativeViews('backbutton')
  if (!show) return button?.close()
  if (button) return
  shell.views
    .current()
    .addNativeView({
      id: `nview_backbutton_${hash(String(Date.now()))}`,
      box: { ...BUTTON, left: 0, width: 40 },
      label: '返回',
      drawings: [{ kind: 'text', text: '\uE60F', color: TITLE_COLOR, family: ICONS }],
    })
    .on('click', pressBack)
}

interface Placement {
  kind: 'menubutton' | 'otherbutton'
  index: number
  width: number
  box: { left?: number; right?: number }
  size?: string
}

function addButton({ content, config, label, badge }: ButtonItem, { kind, index, width, box, size }: Placement) {
  const event = kind === 'menubutton' ? EventUtil.ENUMS.MENU_BUTTON : EventUtil.ENUMS.OTHER_BUTTON
  const fitting = config?.size === TEXT_SIZE && { size: NARROW }
  shell.views
    .current()
    .addNativeView({
      id: `nview_${kind}_${hash(String(Date.now() + index))}`,
      box: { ...BUTTON, ...box, width },
      label,
      drawings: [
        { kind: 'text', text: content, color: TITLE_COLOR, family: ICONS, size, ...config, ...fitting },
        ...(badge ? badgeOf(badge) : []),
      ],
    })
    .on('click', () => EventUtil.trigger(event, index))
}

/** Shows the first item as the button at the right end of the title bar, in place of the previous one. */
export function setMenuButton(items: ButtonItem[]) {
  closeAll('menubutton')
  const [item] = items
  buttonWidth = item?.btnWidth ?? USUAL_WIDTH
  if (item) addButton(item, { kind: 'menubutton', index: 0, width: buttonWidth, box: { right: 0 } })
}

export function setOtherButton(items: ButtonItem[], side: 'left' | 'right' = 'left') {
  closeAll('otherbutton')
  items.forEach((item, index) => {
    const width = item.btnWidth ?? 40
    const box = side === 'left' ? { left: 30 + width * index } : { right: width * index }
    addButton(item, { kind: 'otherbutton', index, width, box, size: '14px' })
  })
}
