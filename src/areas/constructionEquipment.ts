/*
 * Ties message 58 to one page and pairs `title` with `MsgContent`.
 */
import type { Area } from '@/services/areas'

export default {
  pages: [{ route: 'CEIReportByDeviceInfo', key: 'meid', queryFields: { title: 'MsgContent' }, messages: [58] }],
} satisfies Area
