import { Person } from './person'

const FORM = 'acceptance'

/** What people tap while they apply for the acceptance of finished work, and decide on it. */
export class Acceptances extends Person {
  /** Opens the places of a process item. */
  async choosePlaces(...item: string[]) {
    const tree = await this.open('selectTree')
    for (const text of item) await tree.getByText(text, { exact: true }).click()
    return this.page('selectParts')
  }

  /** With a photo for the check point at this place on the form. */
  async takePhoto(point: number) {
    const box = (await this.page(FORM)).locator('section').nth(point)
    // Below them stand those of earlier rounds.
    await this.addPhoto(box.locator('.pic-add').first(), FORM)
    return box
  }

  chooseFor = (cell: string, name: string) => this.choosePerson(FORM, cell, name)
  press = (action: string) => this.act(FORM, action)

  async openTodo(text: string) {
    await this.rows(await this.todos(), text).first().click()
    return this.page(FORM)
  }
}
