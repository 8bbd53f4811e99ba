import type { DrawingBox, NativeDrawing, NativeView, NativeViewDescription } from '../types'

const length = (value: string | number | undefined) => (typeof value === 'number' ? `${value}px` : value)

function place(element: HTMLElement, box: DrawingBox | undefined) {
  if (box) Object.assign(element.style, box)
  else element.style.inset = '0'
}

/** Shows the end of a text that is too long: written from right to left, it is cut off on the left. */
function endOf(text: string): HTMLElement {
  const [end, content] = [document.createElement('span'), document.createElement('bdi')]
  end.dir = 'rtl'
  content.dir = 'ltr'
  content.textContent = text
  end.append(content)
  return end
}

function drawingElement(drawing: NativeDrawing): HTMLElement {
  const element = document.createElement('span')
  element.className = `native-${drawing.kind}`
  if (drawing.id) element.dataset.id = drawing.id
  place(element, drawing.box)
  if (drawing.kind === 'rectangle') {
    element.style.background = drawing.color
    if (drawing.radius) element.style.borderRadius = drawing.radius
    return element
  }
  const text = document.createElement('span')
  text.textContent = drawing.text
  element.append(text)
  if (drawing.textCutAtStart) element.append(endOf(drawing.textCutAtStart))
  if (drawing.color) element.style.color = drawing.color
  if (drawing.size) element.style.fontSize = drawing.size
  if (drawing.family) element.style.fontFamily = `${drawing.family}, var(--phone-font)`
  element.style.justifyContent = drawing.align ?? 'center'
  return element
}

/** Text, icons and rectangles over a web view, which stay in place while its page scrolls. */
export class HostNativeView implements NativeView {
  readonly id: string
  readonly element: HTMLElement
  private readonly label: string | undefined
  private readonly drawingsAfterLeaving: NativeDrawing[] | undefined

  constructor(
    description: NativeViewDescription,
    private readonly onClose: (view: HostNativeView) => void,
  ) {
    const { id, box, background, label, drawings = [], drawingsAfterLeaving } = description
    this.id = id
    this.label = label
    this.drawingsAfterLeaving = drawingsAfterLeaving
    this.element = document.createElement('div')
    this.element.className = 'native-view'
    this.element.dataset.id = id
    for (const [name, value] of Object.entries(box)) this.element.style.setProperty(name, length(value) ?? null)
    if (background) this.element.style.background = background
    this.element.hidden = Boolean(drawingsAfterLeaving) && !drawings.length
    this.draw(drawings)
  }

  /** Called when the web view below may have navigated to another page. */
  showDrawingsAfterLeaving() {
    if (!this.drawingsAfterLeaving) return
    this.clear()
    this.draw(this.drawingsAfterLeaving)
    this.element.hidden = false
  }

  draw(drawings: NativeDrawing[]) {
    this.element.append(...drawings.map(drawingElement))
  }

  clear() {
    this.element.replaceChildren()
  }

  on(_event: 'click', listener: () => void) {
    this.element.setAttribute('role', 'button')
    this.element.tabIndex = 0
    if (this.label) this.element.setAttribute('aria-label', this.label)
    this.element.addEventListener('click', listener)
    this.element.addEventListener('keydown', (event) => {
      if (event.key === 'Enter' || event.key === ' ') listener()
    })
  }

  close() {
    this.element.remove()
    this.onClose(this)
  }
}
