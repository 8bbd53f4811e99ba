import type { StatusTable } from '@/config/enums'
import { AMBER, BLACK, GREEN, RED } from '@/style/colors'

export const equipmentStates: StatusTable = {
  1: { text: '正常', color: GREEN },
  2: { text: '异常', color: AMBER },
  4: { text: '预警', color: RED },
  [-1]: { text: '未知', color: BLACK },
}
