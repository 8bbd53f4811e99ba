import { action } from '../../../action'
import { foundationPitRows } from '../../../figures/foundationPits'
import { report, type ReportCall } from '../../../figures/report'
import { readScheme } from '../../../work/foundationPits'

export const GetSingle = action<string>(call => readScheme(call, call.content))

/** All schemes here are complete and in force. */
export const GetList = report('800708', (call: ReportCall & { content: { ProjectRegionOrgID?: string | null } | null }) =>
  foundationPitRows({ ...call, content: { RegionOrgID: call.content?.ProjectRegionOrgID } }), 'IsEnable DESC,CreateTime desc')
