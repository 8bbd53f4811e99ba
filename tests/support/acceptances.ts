import { PhoneUser } from './person'

const FORM = 'acceptance'

/** A user who applies for the acceptance of finished work, or decides on such an application. */
export class AcceptanceUser extends PhoneUser {
  /** Chooses a process item by its path in the tree, and opens the floors or rooms for it. */
  async choosePlaces(...item: string[]) {
    const tree = await this.open('selectTree')
    for (const text of item) await tree.getByText(text, { exact: true }).click()
    return this.page('selectParts')
  }

  /** Takes a photo for the form's check point with this index. Returns the check point's section. */
  async takePhoto(point: number) {
    const box = (await this.page(FORM)).locator('section').nth(point)
    // The section's first photo grid belongs to this round, the others to earlier rounds.
    await this.addPhoto(box.locator('.pic-add').first(), FORM)
    return box
  }

  /** Takes a photo in the album, and then chooses it for the form's check point with this index. */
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
  press = (action: string) => this.tapAction(FORM, action)

  async openTodo(text: string) {
    await this.rows(await this.openTodos(), text)
      .first()
      .click()
    return this.page(FORM)
  }
}
