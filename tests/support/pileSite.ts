import { Documents } from './documents'
import type { PhoneWindow } from './phoneWindow'

/** Without the question mark it would mean the pages whose routes begin alike, too. */
export const DRAWING = 'pileFoundation?'
export const LIST = 'pilingApply?'
export const PILE = 'pileFoundationAcceptance'
export const DECLARATION = 'pilingApplyDetail'

/** On the drawing, in percent. */
export type Place = readonly [left: number, top: number]

/** What a phone shows at one moment. */
export interface Glance {
  /** Of the drawing: how many piles are undeclared and declared, and the dot at the place. */
  piles: string
  /** Of the declaration: its state in the list, its to-do, the newest message about it, and what can be done with it. */
  declaration: string
}

/** Somebody who accepts piles, declares them, or confirms what others declare. */
export class PileSite extends Documents {
  /** They stay open beneath all others. */
  async openAll() {
    await this.open(DRAWING)
  }

  /** Taps the drawing in front. */
  async tap([left, top]: Place) {
    const drawing = await this.phone.view(DRAWING)
    const layer = drawing.locator('.marks')
    // Its dots come when it has found its size.
    await layer.getByRole('img').waitFor()
    // The waiting layer stays a moment longer, and would take the tap.
    await this.phone.inFront(`#/${DRAWING}`)
    const { x, y, width, height } = (await layer.boundingBox())!
    await this.phone.page.touchscreen.tap(x + (width * left) / 100 + 2, y + (height * top) / 100 + 2)
    return drawing
  }

  async showDrawing(name: string, counts: string) {
    const page = await this.phone.view(DRAWING)
    await page.getByText('点击选择桩基图').click()
    await (await this.page('pileFoundationImgList')).getByText(name, { exact: true }).click()
    await this.page(DRAWING)
    await page.getByText(counts, { exact: true }).waitFor()
    return page
  }

  /** Begins the acceptance of a pile. */
  async beginPile(place: Place, type: string, diameter: string, number: string) {
    await (await this.tap(place)).getByRole('button', { name: '开始验收' }).click()
    const form = await this.page(PILE)
    await this.pick(form, /桩基类型/, type)
    // While its photo types come, a layer may cover the next tap.
    await form
      .getByRole('button', { name: /桩基类型/ })
      .filter({ hasText: type })
      .waitFor()
    await this.pick(form, /桩径/, diameter)
    await form.getByLabel('桩基编号').fill(number)
    return form
  }

  /** Opens the declaration from his to-dos, which lie beneath his other pages: no finger reaches them there. */
  async openTask(number: string) {
    await this.rows(await this.phone.view('needHandle'), number)
      .getByRole('button')
      .first()
      .dispatchEvent('click')
    return this.page(DECLARATION)
  }

  /** Asks the open pages for their newest, as other pages do after a change. Messages follow the to-dos. */
  async refresh() {
    await (
      await this.phone.view('needHandle')
    ).evaluate(
      (pages) => {
        const { NativeUtil, EventUtil } = window
        for (const [route, event] of pages) NativeUtil.triggerIn(route!, event ?? EventUtil.ENUMS.REFRESH_LIST)
      },
      [['needHandle'], [DECLARATION], ['pilingApply', '_p_i_r_l_'], ['pileFoundation', '_p_i_r_l_']],
    )
  }

  /** Reads the open pages, also those beneath others. */
  async glance(declaration: string, place: Place): Promise<Glance> {
    const news = await this.news(declaration)
    return this.phone.page.evaluate(
      ([wanted, [left, top], told]) => {
        const { stack } = (window as PhoneWindow).phone
        const pageOf = (route: string) =>
          stack.views.findLast(({ address }) => (address.split('#/')[1] ?? '').split('?')[0] === route)?.frame
            .contentDocument
        const rowIn = (route: string) =>
          [...(pageOf(route)?.querySelectorAll<HTMLElement>('[role=listitem]') ?? [])]
            .find(({ innerText }) => innerText.includes(wanted))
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
