/*
 * Gets the points for a check item by typing or from a list, depending on its deduction type, with
 * the wording supplied by the caller. Each dead end shows one toast and gives null.
 */
import { shell } from '@shell'
import { NativeUI } from '@/native/ui'
import { DEDUCTION_TYPE, type ScoredCheckItem } from '@/services/specialInspection'

interface Texts {
  title: string
  tooLow: string
  noOptions: string
  noStandard: string
}

export const DEDUCTED_POINTS_TEXTS: Texts = {
  title: '请输入扣分值',
  tooLow: '扣分必须大于0',
  noOptions: '无扣分列表信息！',
  noStandard: '未设置扣分标准',
}
export const AWARDED_POINTS_TEXTS: Texts = {
  title: '请输入得分',
  tooLow: '得分必须大于0',
  noOptions: '无得分列表信息！',
  noStandard: '未设置得分标准',
}

/**
 * Asks the user to type points or to choose an option. Returns null without valid points; throws if he cancels typing.
 */
export async function askItemPoints(
  { DeductionType, DeductionOptionJson: options }: ScoredCheckItem,
  texts: Texts,
): Promise<number | null> {
  if (DeductionType === DEDUCTION_TYPE.TYPED) {
    const points = Number(await NativeUI.showInput(texts.title, 'number'))
    // Also turns away input that isn't a number: an empty text becomes 0 and 'abc' becomes NaN,
    // and neither is above 0.
    if (points > 0) return points
    shell.toast(texts.tooLow)
    return null
  }
  if (DeductionType !== DEDUCTION_TYPE.CHOSEN) {
    shell.toast(texts.noStandard)
    return null
  }
  if (!Array.isArray(options) || !options.length) {
    shell.toast(texts.noOptions)
    return null
  }
  const option = await NativeUI.showList(options, 'text')
  // A falsy outcome of the list is passed on unconverted; a chosen value of '2' gives 2.
  return option && Number(option.value)
}
