import { PhoneUser } from './person'

/** A user who measures finished work, or looks at the results. */
export class MeasuringUser extends PhoneUser {
  /** Taps an entry of the list or dialog that lies over the page. */
  async pick(text: string, list = 'UILiber/list') {
    await (await this.phone.view(list)).getByText(text, { exact: true }).click()
  }

  /** Opens the floors or rooms of a building that can be measured for the item. */
  async chooseIn(building: string, item: string) {
    await this.phone.open('selectQuantityParts')
    const parts = await this.page('selectQuantityParts')
    await parts.getByRole('button', { name: '实测实量项' }).click()
    await this.pick(item)
    await parts.getByText(building, { exact: true }).click()
    return parts
  }

  /** Types in how many points were measured, and how many of them are out of tolerance (`burst`), by sub-item. */
  async count(counts: Record<string, [total: number, burst: number]>) {
    const form = await this.page('realQuantity')
    for (const [item, [total, burst]] of Object.entries(counts)) {
      const row = form.locator('section').filter({ hasText: item })
      await row.getByLabel('计算点数').fill(String(total))
      await row.getByLabel('计算爆点数').fill(String(burst))
    }
    return form
  }

  async takePhoto() {
    await this.addPhoto((await this.page('realQuantity')).locator('.pic-add'), 'realQuantity')
  }

  /** Sets a point on the plan, at `left` and `top` in percent of its size, and types the values measured there. */
  async measure(left: number, top: number, ...values: string[]) {
    const plan = await this.page('photoRealQuantity')
    const layer = plan.locator('.marks')
    const { width, height } = (await layer.boundingBox())!
    await layer.click({ position: { x: (width * left) / 100, y: (height * top) / 100 } })
    const keys = plan.getByRole('group', { name: '数字键盘' })
    const press = (name: string) => keys.getByRole('button', { name, exact: true }).click()
    for (const value of values) {
      for (const digit of value.replace('-', '')) await press(digit === '.' ? '小数点' : digit)
      if (value.startsWith('-')) await press('正负号')
      await press('确定')
    }
    return plan
  }
}
