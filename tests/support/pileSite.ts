import { DocumentUser } from './documents'
import type { PhoneWindow } from './phoneWindow'

/** The question mark keeps longer routes, such as "pileFoundationDetail", from matching. */
export const PILE_DRAWING_ROUTE = 'pileFoundation?'
export const DECLARATION_LIST_ROUTE = 'pilingApply?'
export const PILE_FORM_ROUTE = 'pileFoundationAcceptance'
export const DECLARATION_ROUTE = 'pilingApplyDetail'

/** A point on the drawing, in percent of its size. */
export type DrawingPoint = readonly [left: number, top: number]

/** What the open pages of a phone show about piles and their declaration, in short texts. */
export interface PileSummary {
  /** Numbers of undeclared and declared piles on the drawing, and the colour of one pile's dot: "7 24 红". */
  piles: string
  /** The declaration's state in the list, "待办" if it is a to-do, the newest message about it, and its buttons. */
  declaration: string
}

/** A user who accepts piles, declares them, or decides on declarations. */
export class PileUser extends DocumentUser {
  /** Opens the drawing, which stays open beneath all later pages. */
  async openDrawing() {
    await this.open(PILE_DRAWING_ROUTE)
  }

  /** Taps a point of the drawing in front. */
  async tap([left, top]: DrawingPoint) {
    const drawing = await this.phone.view(PILE_DRAWING_ROUTE)
    const layer = drawing.locator('.marks')
    // The drawing shows its dots once it has its final size.
    await layer.getByRole('img').waitFor()
    // The loading layer stays a moment longer, and would take the tap.
    await this.phone.inFront(`#/${PILE_DRAWING_ROUTE}`)
    const { x, y, width, height } = (await layer.boundingBox())!
    await this.phone.page.touchscreen.tap(x + (width * left) / 100 + 2, y + (height * top) / 100 + 2)
    return drawing
  }

  async showDrawing(name: string, counts: string) {
    const page = await this.phone.view(PILE_DRAWING_ROUTE)
    await page.getByText('点击选择桩基图').click()
    await (await this.page('pileFoundationImgList')).getByText(name, { exact: true }).click()
    await this.page(PILE_DRAWING_ROUTE)
    await page.getByText(counts, { exact: true }).waitFor()
    return page
  }

  /** Opens the form for the acceptance of a pile at this point, and fills in its type, diameter and number. */
  async beginPile(place: DrawingPoint, type: string, diameter: string, number: string) {
    await (await this.tap(place)).getByRole('button', { name: '开始验收' }).click()
    const form = await this.page(PILE_FORM_ROUTE)
    await this.pick(form, /桩基类型/, type)
    // The choice makes the form load the pile's photo types: a loading layer may take the next tap until then.
    await form
      .getByRole('button', { name: /桩基类型/ })
      .filter({ hasText: type })
      .waitFor()
    await this.pick(form, /桩径/, diameter)
    await form.getByLabel('桩基编号').fill(number)
    return form
  }

  /** Opens the declaration from the to-do tab. Sends the click directly, since other pages cover the tab. */
  async openTask(number: string) {
    await this.rows(await this.phone.view('needHandle'), number)
      .getByRole('button')
      .first()
      .dispatchEvent('click')
    return this.page(DECLARATION_ROUTE)
  }

  /** Makes the open pages reload, as other pages do after a change. */
  async refresh() {
    await (
      await this.phone.view('needHandle')
    ).evaluate(
      (pages) => {
        const { NativeUtil, EventUtil } = window
        for (const [route, event] of pages) NativeUtil.triggerIn(route!, event ?? EventUtil.ENUMS.REFRESH_LIST)
      },
      [['needHandle'], [DECLARATION_ROUTE], ['pilingApply', '_p_i_r_l_'], ['pileFoundation', '_p_i_r_l_']],
    )
  }

  /** Reads the open pages, even those that others cover. */
  async readOpenPages(declaration: string, place: DrawingPoint): Promise<PileSummary> {
    const news = await this.newestMessageTitle(declaration)
    return this.phone.page.evaluate(
      ([text, [left, top], told]) => {
        const { stack } = (window as PhoneWindow).phone
        const pageOf = (route: string) =>
          stack.views.findLast(({ address }) => (address.split('#/')[1] ?? '').split('?')[0] === route)?.frame
            .contentDocument
        const rowIn = (route: string) =>
          [...(pageOf(route)?.querySelectorAll<HTMLElement>('[role=listitem]') ?? [])]
            .find(({ innerText }) => innerText.includes(text))
            ?.innerText.split('\n')
            .filter(Boolean)

        const drawing = pageOf('pileFoundation')!
        const canvas = drawing.querySelector<HTMLCanvasElement>('.marks canvas')!
        const [layer, room] = [canvas.parentElement!, canvas].map((element) => element.getBoundingClientRect()) as [
          DOMRect,
          DOMRect,
        ]
        const at = (from: number, part: number, size: number) =>
          (from + (size * part) / 100 + 5) * (canvas.width / room.width)
        const [red, green, blue] = canvas
          .getContext('2d')!
          .getImageData(
            at(layer.left - room.left, left, layer.width),
            at(layer.top - room.top, top, layer.height),
            1,
            1,
          ).data
        const colors: Record<string, string> = { '253,12,33': '红', '0,175,102': '绿' }
        const counts = [...drawing.querySelectorAll<HTMLElement>('[role=status] li')].map(({ innerText }) =>
          innerText.replace(/\D/g, ''),
        )

        const buttons = [...(pageOf('pilingApplyDetail')?.querySelectorAll<HTMLElement>('.foot-bar button') ?? [])]
        return {
          piles: [...counts, colors[[red, green, blue].join()] ?? '无'].join(' '),
          declaration: [
            rowIn('pilingApply')?.[1],
            rowIn('needHandle') && '待办',
            told?.replace(/^.*）/, ''),
            ...buttons.map(({ innerText }) => `[${innerText.trim()}]`),
          ]
            .filter(Boolean)
            .join(' '),
        }
      },
      [declaration, place, news] as const,
    )
  }
}
