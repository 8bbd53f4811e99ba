import type { Frame } from 'playwright-core'
import { PhoneUser } from './person'

const RECORD = 'materialAcceptanceDetail'
const FORM = 'materialAcceptanceChildCommit'
const SAMPLE = 'materialAcceptanceSampleAdd'
const APPLICATION = 'materialAcceptanceAdd'
const LINE = 'addMaterialAcceptanceItem'

const fill = async (form: Frame, values: Record<string, string>) => {
  for (const [label, text] of Object.entries(values)) await form.getByLabel(label, { exact: true }).fill(text)
}

/** A user who announces deliveries of building material, or checks, tests and rejects them. */
export class DeliveryUser extends PhoneUser {
  private async chooseClass(route: string) {
    await (await this.page(route)).getByRole('button', { name: '材料类型' }).click()
    const tree = await this.page('materialClassification')
    for (const name of ['主体结构', '混凝土', '商品混凝土'])
      await tree.getByRole('button', { name, exact: true }).click()
    return this.page(route)
  }

  /** Adds a material sample to the project's register. Begins and ends on the workbench. */
  async registerSample(MaterialName: string) {
    const list = await this.open('materialAcceptanceSampleList')
    await list.getByRole('button', { name: '新增材料封样' }).click()
    const form = await this.chooseClass(SAMPLE)
    await this.addPhoto(form.locator('.pic-add'), SAMPLE)
    await fill(form, {
      材料名称: MaterialName,
      品牌: '固岩',
      产地: '江苏南京',
      使用部位: '转换层',
      送样单位: '砺石建设',
      型号: 'C40',
      规格属性: '石子粒径 5-10 mm',
    })
    await form.getByRole('button', { name: '保存' }).click()
    await this.page('materialAcceptanceSampleList')
    await this.rows(list, MaterialName).waitFor()
    await this.goBack('console')
  }

  /** Announces a delivery of two materials, one of them from a registered sample. Begins and ends on the list. */
  async announce(where: string, { sample }: { sample: string }) {
    await (await this.page('materialAcceptanceList')).getByRole('button', { name: '新增材料进场申请' }).click()
    const form = await this.chooseClass(APPLICATION)
    await fill(form, { 使用部位: where })
    await this.choosePerson(APPLICATION, '监理', '陈立群')
    await this.choosePerson(APPLICATION, '建设单位验收人', '周敏')

    await form.getByRole('button', { name: '+ 新增材料明细' }).click()
    const typed = await this.page(LINE)
    await fill(typed, { 材料名称: '商品混凝土', 品牌: '固岩', 计量单位: 'm³', 计划进场数: '36' })
    await typed.getByRole('button', { name: '保存' }).click()
    await this.page(APPLICATION)

    await form.getByRole('button', { name: '+ 从封样中选择' }).click()
    const samples = await this.page('materialAcceptanceSampleList')
    await this.rows(samples, sample).getByRole('checkbox').click()
    // A search that hides the ticked sample leaves it ticked.
    await samples.getByPlaceholder('请输入名称、品牌、型号').fill('透水砖')
    await this.rows(samples, sample).waitFor({ state: 'detached' })
    await this.tapTitleButton('提交')
    await this.page(APPLICATION)
    await form.getByRole('group', { name: sample }).getByRole('button', { name: '编辑' }).click()
    const line = await this.page(LINE)
    await fill(line, { 计量单位: 'm³', 计划进场数: '4.5' })
    await line.getByRole('button', { name: '保存' }).click()
    await this.page(APPLICATION)
    await form.getByText('计划进场数：4.5 m³').waitFor()
    await form.getByRole('button', { name: '保存进场申请' }).click()
    await this.page('materialAcceptanceList')
  }

  async openRecord(text: string, list?: Frame) {
    await this.rows(list ?? (await this.open('materialAcceptanceList')), text)
      .first()
      .click()
    return this.page(RECORD)
  }

  async openTodo(text: string) {
    await this.rows(await this.openTodos(), text)
      .first()
      .click()
    return this.page(RECORD)
  }

  /** Adds a photo of each type to the delivery in front. */
  async photograph(...types: string[]) {
    const record = await this.page(RECORD)
    for (const type of types) {
      await this.addPhoto(record.locator('section').filter({ hasText: type }).locator('.pic-add').last(), RECORD)
    }
  }

  note = async (text: string) => (await this.page(RECORD)).getByPlaceholder('补充说明').first().fill(text)

  /** Opens the form for an action of the delivery. */
  async begin(action: string) {
    await this.tapAction(RECORD, action)
    return this.page(FORM)
  }

  async write(text: string, photos = 0) {
    const form = await this.page(FORM)
    if (text) await form.getByPlaceholder('请输入').fill(text)
    for (let count = 0; count < photos; count++) await this.addPhoto(form.locator('.pic-add').first(), FORM)
  }

  async send(to = RECORD) {
    await this.tapTitleButton('提交')
    await this.answerDialog('确定')
    return this.page(to)
  }

  /** Enters the laboratory's result, with a photo of its report. */
  async enterTest(result: string) {
    const record = await this.page(RECORD)
    await record.getByRole('tab', { name: '材料送检' }).click()
    await this.addPhoto(record.locator('.van-cell').filter({ hasText: '送检报告照片' }).locator('.pic-add'), RECORD)
    await record.getByRole('button', { name: result, exact: true }).click()
    await this.answerDialog('提交')
    await this.page(RECORD)
  }
}
