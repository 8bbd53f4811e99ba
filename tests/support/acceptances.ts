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

  /** With one that was taken before there was a form for it. */
  async pickPhoto(point: number) {
    const album = await this.open('photos')
    const camera = this.phone.page.waitForEvent('filechooser')
    await album.getByRole('button', { name: '拍照' }).click()
    await (await camera).setFiles(this.photo)
    await album.locator('.tile').waitFor()
    await this.phone.inFront('#/photos')
    await this.goBack(`#/${FORM}`)
    await (await this.page(FORM)).getByRole('button', { name: '添加', exact: true }).nth(point).click()
    await (await this.phone.view('meunList')).getByText('从APP相册选择').click()
    const choice = await this.page('photos')
    await choice.getByRole('checkbox', { name: '选择照片' }).click()
    await choice.getByRole('button', { name: '确定' }).click()
  }

  chooseFor = (cell: string, name: string) => this.choosePerson(FORM, cell, name)
  press = (action: string) => this.act(FORM, action)

  async openTodo(text: string) {
    await this.rows(await this.todos(), text)
      .first()
      .click()
    return this.page(FORM)
  }
}
