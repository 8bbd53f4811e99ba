import type { Frame } from 'playwright-core'
import type { TestPhone } from './site'

/** The form in which a user registers a problem, and what he taps to fill it in. */
export class ProblemForm {
  private constructor(
    readonly phone: TestPhone,
    readonly form: Frame,
  ) {}

  static async waitFor(phone: TestPhone) {
    await phone.inFront('#/checkProblemAdd')
    return new ProblemForm(phone, await phone.view('#/checkProblemAdd'))
  }

  readonly cell = (name: string) => this.form.getByRole('button', { name })

  /** Taps the button at the right end of the title bar. */
  private readonly confirm = (name: string) => this.phone.page.getByRole('button', { name }).last().click()

  private async choose(page: string, ...texts: string[]) {
    await this.phone.inFront(`#/${page}`)
    const chooser = await this.phone.view(`#/${page}`)
    for (const text of texts) await chooser.getByText(text, { exact: true }).first().click()
  }

  private readonly back = () => this.phone.inFront('#/checkProblemAdd')

  async takePhoto(path: string) {
    await this.form.getByRole('button', { name: '添加', exact: true }).click()
    const camera = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('meunList')).getByText('拍摄').click()
    await (await camera).setFiles(path)
    await this.choose('cameraDoodle', '确定')
    await this.back()
  }

  async choosePlace(...path: string[]) {
    await this.cell('部位').first().click()
    await this.choose('selectPosition', ...path)
    await this.confirm('确定')
    await this.mark()
  }

  /** Marks the problem in the middle of the plan, which opens by itself once its place is chosen. */
  async mark() {
    await this.phone.inFront('#/markerPage')
    const plan = await this.phone.view('#/markerPage')
    await plan.locator('.marks').click()
    await this.confirm('提交')
    await this.back()
  }

  async chooseItem(...path: string[]) {
    await this.cell('检查项').click()
    await this.choose('checkItemPage', ...path)
  }

  async chooseDescription(text: string) {
    await this.choose('problemPage', text)
    await this.back()
  }

  async chooseRectifier(unit: string, person: string) {
    await this.cell('责任单位').click()
    await this.choose('companyPage', unit)
    await this.choose('peopleSelect', person)
    await this.back()
  }

  async chooseRetester(person: string) {
    await this.cell('复验人').click()
    await this.choose('peopleSelect', person)
    await this.back()
  }

  async chooseDeadline() {
    await this.cell('整改期限').click()
    await this.form.getByRole('button', { name: '确认' }).click()
  }

  submit = () => this.confirm('提交')
}
