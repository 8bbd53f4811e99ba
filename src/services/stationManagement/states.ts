import { GREY, ORANGE, TEAL } from '@/style/colors'

export const stationStates = {
  1: { text: '交接中', color: ORANGE },
  2: { text: '已完成', color: TEAL },
  255: { text: '作废', color: GREY },
}
