import { GREEN, RED } from '@/style/colors'

export const pileStates = {
  1: { text: '未申报', color: RED },
  2: { text: '已申报', color: GREEN },
}
