import { action, type SignedCall } from '../../../action'
import { foundationPitRows, monitoredPits } from '../../../figures/foundationPits'
import { report, type ReportCall } from '../../../figures/report'
import { readScheme } from '../../../work/foundationPits'

const REPORT = '800708'

/** The report compares the pits of neighbouring projects, and each of its rows opens. */
const isReported = (call: SignedCall<string>) => call.asker.may(REPORT)
  && monitoredPits({ ...call, content: null }).some(({ scheme }) => scheme.FoundationPitSchemeID === call.content)

export const GetSingle = action<string>(call =>
  readScheme(isReported(call) ? { store: call.store.whole } : call, call.content))

/** All schemes here are complete and in force. */
export const GetList = report(REPORT, (call: ReportCall & { content: { ProjectRegionOrgID?: string | null } | null }) =>
  foundationPitRows({ ...call, content: { RegionOrgID: call.content?.ProjectRegionOrgID } }), 'IsEnable DESC,CreateTime desc')
