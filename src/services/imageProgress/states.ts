import type { StatusTable } from '@/config/enums'
import { GREEN, RED } from '@/style/colors'

export const REPORT_STATUS: StatusTable = {
  1: { text: '进度正常', color: GREEN },
  2: { text: '进度延误', color: RED },
}
