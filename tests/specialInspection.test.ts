/*
 * Scores a sample inspection batch on an inspector's phone, one class of items after another, and
 * checks the scores shown on the way. Scoring wraps the scoring page of one phone: its methods tap
 * a control and then wait for the page or a toast to show the outcome, so that the next tap meets
 * a settled page. In the middle of the test a second phone opens the same batch and submits a
 * class while the inspector still has it open. The order matters, as the last refusal concerns a
 * class submitted earlier.
 */
import type { Frame } from 'playwright-core'
import { expect, it, onTestFinished } from 'vitest'
import { sampleId } from '../server/company/records'
import { startSite, TestPhone } from './support/site'

const [ENGINEER, SUPERVISOR] = ['13800000001', '13800000002'] as const

async function phoneOf(server: Awaited<ReturnType<typeof startSite>>, number: string) {
  const phone = await TestPhone.signedIn(server, number)
  onTestFinished(() => phone.close())
  return phone
}

/** The page of an inspection batch on which an inspector scores classes of check items. */
class Scoring {
  private constructor(
    readonly phone: TestPhone,
    readonly page: Frame,
  ) {}

  static async open(phone: TestPhone) {
    await phone.open(`specialInspection?ID=${sampleId('scored inspection batch')}`)
    return new Scoring(phone, await phone.view('#/specialInspection'))
  }

  readonly button = (name: string) => this.page.getByRole('button', { name, exact: true })
  private readonly back = () => this.phone.inFront('#/specialInspection')

  async openClass(name: string) {
    await this.page.getByRole('tab', { name }).click()
    await this.back()
  }

  /** Taps the item's button, and types in the points or picks them from the list. */
  async give(button: string, points: string, isOption = false) {
    await this.button(button).click()
    if (isOption) await (await this.phone.view('list')).getByText(points).click()
    else {
      const question = await this.phone.view('input')
      await question.locator('input').click()
      // Sends single key strokes, so the input's handlers see the characters one by one, as when
      // someone types.
      await question.locator('input').pressSequentially(points)
      await question.getByRole('button', { name: '确定' }).click()
    }
    await this.back()
    // A scored item loses its button, so a refused entry ends in a timeout here. measure() can't
    // wait for this, because the button of a measured item stays.
    await this.button(button).waitFor({ state: 'detached' })
  }

  async measure(item: string, count: string, burst: string) {
    await this.button(`计分 ${item}`).click()
    await this.page.getByLabel('计算点数').fill(count)
    await this.page.getByLabel('爆点数').fill(burst)
    await this.button('确认').click()
    await this.phone.waitForToast('提交成功，请到pc添加记录明细')
  }

  /** Expects this score beside "分类得分" or "综合得分". */
  expectScore = (score: string) =>
    expect
      .poll(() => this.page.getByRole('status').filter({ hasText: '得分' }).innerText())
      .toMatch(new RegExp(`得分\\s*${score}$`))

  async submit(score: string) {
    await this.button('提交评分').waitFor()
    // Waits until the loading layer has gone: it would take the tap.
    await this.back()
    await this.button('提交评分').click()
    await this.button('撤销评分').waitFor()
    await this.expectScore(score)
  }
}

it('an inspection batch is scored in all six ways, submitted class by class, and finished', async () => {
  const server = await startSite()
  onTestFinished(() => server.close())
  const inspector = await Scoring.open(await phoneOf(server, ENGINEER))
  // button and expectScore can be taken out of the object because they are arrow functions bound
  // to it. give(), measure() and submit() are ordinary methods that use this, and must be called
  // on inspector.
  const { phone, page, button, expectScore } = inspector

  await button('合格 混凝土外观').click()
  await inspector.give('扣分 构件截面尺寸', '一般 (-5)', true)
  // The separator typed here is an ideographic full stop, not a decimal point. The entry must be
  // accepted all the same, since give() waits until the item's button has gone.
  await inspector.give('扣分 外窗淋水', '2。0')
  // 卫生间闭水 has no result yet, so the class is refused until it gets one below.
  await button('提交评分').click()
  await phone.waitForToast('所有检查项必须检查')
  await button('合格 卫生间闭水').click()
  await inspector.submit('77.000')
  await button('撤销评分').click()
  await inspector.submit('77.000')

  await inspector.openClass('安全文明')
  await button('扣分 脚手板').click()
  await phone.waitForToast('未设置扣分标准')
  await inspector.give('扣分 防护栏杆', '10')
  // expectScore() anchors its pattern at the end, so "45" here wouldn't match the "45.000"
  // expected after the submission.
  await expectScore('45')
  await inspector.submit('45.000')

  await inspector.openClass('观感质量')
  await button('合格 吊顶').click()
  await inspector.give('扣分 楼梯间', '2')
  await inspector.give('扣分 电梯厅', '一般 (-4)', true)
  await button('合格 地下车库').click()
  await expectScore('64.706')
  await inspector.submit('64.706')

  await inspector.openClass('实测实量')
  await inspector.measure('垂直度', '23', '7')
  await inspector.measure('平整度', '9', '9')
  await button('计分 平整度').waitFor()
  await expectScore('75.760')

  // A change on the page of a single item also changes the score of its class.
  await page.getByText('门窗洞口尺寸').click()
  await phone.inFront('#/inspectionDetail')
  const item = await phone.view('#/inspectionDetail')
  await item.getByLabel('计算爆点数').fill('10')
  await item.getByText('50.00%').waitFor()
  await item.getByRole('button', { name: '保存' }).click()
  await phone.inFront('#/specialInspection')
  await expectScore('61.760')

  // A colleague submits the class meanwhile: further changes of it must be refused.
  const colleague = await Scoring.open(await phoneOf(server, SUPERVISOR))
  await colleague.openClass('实测实量')
  await colleague.submit('61.760')
  // The inspector's page still offers this button, although the class has been submitted.
  // measure() can't be used here, because it waits for the toast of a successful entry.
  await button('计分 平整度').click()
  await page.getByLabel('计算点数').fill('9')
  await page.getByLabel('爆点数').fill('0')
  await button('确认').click()
  await phone.waitForToast('该分类的评分已提交，请先撤销评分')
  // After the refusal the page must show the class as submitted, without being opened again.
  await button('撤销评分').waitFor()

  await inspector.openClass('管理行为')
  await inspector.give('得分 工法样板', '8')
  await inspector.submit('80.000')

  await inspector.openClass('概况信息')
  await page.getByLabel('标段建筑面积').fill('3.2')
  await page.getByLabel('标段加减分').fill('-0.75')
  await button('检查完毕').click()
  await button('取消完成检查').waitFor()
  await expectScore('68.396')
  await inspector.openClass('安全文明')
  await button('撤销评分').click()
  // Finishing the batch locks its classes: this one can't be withdrawn before the batch is
  // reopened.
  await phone.waitForToast('请先取消批次评分')
})
