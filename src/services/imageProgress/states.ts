import type { StatusTable } from '@/config/enums'
import { GREEN, RED } from '@/style/colors'

export const progressReportStates: StatusTable = {
  1: { text: '进度正常', color: GREEN },
  2: { text: '进度延误', color: RED },
}
