import { AMBER, BLUE, DARK_GREY, GREEN, GREY, TEXT_COLOR, PURE_RED, RED } from '@/style/colors'

export const materialStates = {
  1: { text: '待到货确认', color: RED },
  2: { text: '待监理验收', color: BLUE },
  3: { text: '待甲方验收', color: BLUE },
  4: { text: '验收合格', color: GREEN },
  5: { text: '验收不合格', color: RED },
  6: { text: '待退场确认', color: AMBER },
  7: { text: '已退场', color: DARK_GREY },
  8: { text: '降级使用', color: BLUE },
  255: { text: '已作废', color: DARK_GREY },
}

export const laboratoryTestStates = {
  1: { text: '送检中', color: AMBER },
  2: { text: '送检合格', color: GREEN },
  3: { text: '送检不合格', color: RED },
  4: { text: '二次送检中', color: AMBER },
}

export const materialSupplyTypes = {
  1: { text: '甲供', color: GREEN },
  2: { text: '乙供', color: BLUE },
  3: { text: '甲定乙供', color: AMBER },
}

export const materialTrackTypes = {
  1: { text: '到货确认', color: TEXT_COLOR },
  2: { text: '初验合格', color: GREEN },
  3: { text: '验收合格', color: GREEN },
  4: { text: '验收不合格', color: RED },
  5: { text: '验收不合格并退场', color: RED },
  6: { text: '同意退场', color: BLUE },
  7: { text: '降级使用', color: BLUE },
  8: { text: '送检合格', color: GREEN },
  9: { text: '送检不合格', color: RED },
  10: { text: '送检不合格', color: RED },
  11: { text: '打回重新报验', color: RED },
  255: { text: '作废', color: GREY },
}

export const sealedSampleStates = {
  1: { text: '草稿', color: PURE_RED },
  2: { text: '审批中', color: AMBER },
  3: { text: '已审批', color: GREEN },
  255: { text: '已作废', color: GREY },
}
