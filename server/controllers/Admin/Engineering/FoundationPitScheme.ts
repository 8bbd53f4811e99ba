import { action } from '../../../action'
import { foundationPitRows } from '../../../figures/foundationPits'
import { reportAction, type ReportCall } from '../../../figures/report'
import { readPitScheme } from '../../../work/foundationPits'

const REPORT = '800708'

export const GetSingle = action<string>((call) => readPitScheme(call, call.content))

/** Ignores the filters `IsPerfect` and `IsEnable`: all sample schemes are complete and in force. */
export const GetList = reportAction(
  REPORT,
  (call: ReportCall & { content: { ProjectRegionOrgID?: string | null } | null }) =>
    foundationPitRows({ ...call, content: { RegionOrgID: call.content?.ProjectRegionOrgID } }),
  'IsEnable DESC,CreateTime desc',
)
