import type { WebView } from '../types'
import type { HostView } from './hostView'
import { countOpenDialogs } from './secondTap'

/** The open web views and which of them the screen shows. */
export class ViewStack {
  /** All open views, the oldest first. */
  views: HostView[] = []
  /** All open views from back to front. */
  private order: HostView[] = []

  constructor(private readonly screen: HTMLElement) {}

  add(view: HostView) {
    this.views.push(view)
    this.order.unshift(view)
    this.screen.append(view.element)
    this.arrange()
  }

  remove(view: HostView) {
    this.views = this.views.filter((each) => each !== view)
    this.order = this.order.filter((each) => each !== view)
    for (const other of this.views) {
      if (other.opener === view && other.closesWithOpener) other.close()
      else if (other.opener === view) other.opener = view.opener
      if (view.page) other.forgetListenersOf(view.page)
    }
    this.arrange()
  }

  raise(view: HostView) {
    this.order = [...this.order.filter((each) => each !== view), view]
    this.arrange()
  }

  requireHostView(view: WebView): HostView {
    const own = this.views.find((each) => each === view)
    if (!own) throw new Error(`The web view ${view.id} is closed`)
    return own
  }

  find(id: string) {
    return this.views.find((view) => view.id === id) ?? null
  }

  /**
   * Tells all views that an outside page has navigated to this host, as the browser doesn't name the view. Tells none
   * while a view is loading its own page from this host.
   */
  handleNavigationTo(host: string) {
    if (!this.views.some((view) => view.isLoadingFrom(host)))
      for (const view of this.views) view.handleNavigationTo(host)
  }

  isCovered(page: HostView): boolean {
    return this.order.slice(this.order.indexOf(page) + 1).some((view) => view.visible && !view.layer && !view.parent)
  }

  /** The view that the user looks at: the one in front, or its visible child. */
  front(): HostView | null {
    const visible = this.order.filter((view) => view.visible)
    const top = visible.filter((view) => !view.parent).at(-1)
    return visible.filter((view) => view.parent === top).at(-1) ?? top ?? null
  }

  /** Returns a text that changes when a view or a dialog opens or closes, even before its animation has ended. */
  scene() {
    const front = this.front()
    const opened = this.views.filter(({ idle }) => !idle).map(({ address }) => address)
    return [front?.id, countOpenDialogs(front?.frame.contentDocument), ...opened].join()
  }

  /**
   * Decides which views are drawn and can be touched. Covered views aren't drawn, but keep their size, scroll position
   * and input.
   */
  arrange() {
    const frontFirst = this.order.filter((view) => !view.parent).reverse()
    let covered = false
    let blocked = false
    frontFirst.forEach((view, index) => {
      for (const each of [view, ...view.children()]) {
        const { style } = each.element
        style.zIndex = String((frontFirst.length - index) * 2 + (each.parent ? 1 : 0))
        style.visibility = (each.visible || each.leaving) && !covered ? 'visible' : 'hidden'
        each.block(blocked || each.leaving)
      }
      if (!view.visible) return
      if (view.settled && !view.transparent) covered = true
      if (view.reachesBottom) blocked = true
    })
    this.focusFront()
  }

  private focused: HostView | null = null

  private focusFront() {
    const front = this.front()
    if (front === this.focused) return
    this.focused = front
    front?.takeFocus()
  }
}
