import { ApplicationEx, thumbnailAddressOf } from '@/app/objectStorage'
import { serverAction, listAction, pagedAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import type { PhotoRecord } from '@/native/photos/records'
import { numberedImageRecords } from '@/sync/photos'
import { sendRecordExclusively } from '@/sync/queue'
import type { UploadedFile } from '@/native/transfers'
import { dayText, timeText } from '@/utils'
import { sumCounts } from '@/utils/numbers'
import noPicture from '../noPicture.svg'
import type {
  BuildingPlan,
  NodeAnswer,
  NodeCounts,
  NodeDecision,
  NodePhoto,
  NodeRecording,
  NodeReport,
  PlanNode,
} from './records'
import { PLAN_NODE_REPORT_TYPE } from './rules'
import { planNodeWithTimeText, type TimedNode } from './texts'

export type * from './records'
export { canExamine, canReport } from './rules'
export { planNodeStateLabel, planNodeRecordingLabel } from './states'
export { planNodeName, type TimedNode } from './texts'

const plansOf = listAction<{ ProjectID: string }, BuildingPlan>('ScheduleGetBuildingPlan')

/**
 * Requests the plans of a project's buildings. Adds a unique `key`, since all buildings without a plan have the same
 * empty id, and a 0 for counts that the server has left out.
 */
export const ScheduleGetBuildingPlan = async (wish: { ProjectID: string }) =>
  (await plansOf(wish)).map((plan, key) => ({
    ...plan,
    key,
    OnTimeRate: plan.OnTimeRate ?? 0,
    DelayCount: sumCounts(plan.DelayCount),
  }))

/** Requests how many nodes a plan has, by its id. */
export const EngineeringScheduleItemGetScheduleItemCount = serverAction<string, NodeCounts>(
  'EngineeringScheduleItemGetScheduleItemCount',
)

const nodesOf = listAction<{ ScheduleID: string; OrderBy: string }, PlanNode>('GetScheduleItemList')

/** Requests the nodes of a plan in the order of their planned dates. */
export const GetScheduleItemList = async (ScheduleID: string): Promise<TimedNode[]> => {
  const nodes = await nodesOf({ ScheduleID, OrderBy: 'CompleteTime ASC' })
  const now = new Date()
  return nodes.map((node) => planNodeWithTimeText(node, now))
}

export interface ShownNodeRecording extends NodeRecording {
  /** Addresses of the small and the full pictures. */
  pictures: { thumbnail: string; path: string }[]
}

export interface NodeDetails {
  node: PlanNode & { BuildingName: string }
  recordings: ShownNodeRecording[]
}

const pictureOf = ({ FileUrl }: NodePhoto) =>
  FileUrl
    ? { thumbnail: thumbnailAddressOf(FileUrl), path: ApplicationEx.fillSourceHost(FileUrl) }
    : { thumbnail: noPicture, path: noPicture }

const details = serverAction<string, NodeAnswer>('GetSingleScheduleItemDetails')

export async function GetSingleScheduleItemDetails(id: string): Promise<NodeDetails> {
  const { BuildingName, ScheduleItemModel: node, ScheduleItemRecordingList } = await details(id)
  const { CompleteTime, ActualCompleteTime } = node
  return {
    node: {
      ...node,
      BuildingName,
      CompleteTime: dayText(CompleteTime),
      ActualCompleteTime: dayText(ActualCompleteTime),
    },
    recordings: (ScheduleItemRecordingList ?? []).map(
      ({ ScheduleItemRecordingModel: model, ScheduleItemRecordingImgList }) => ({
        ...model,
        AuditStatus: sumCounts(model.AuditStatus),
        CreateTime: timeText(model.CreateTime, 'yyyy-MM-dd hh:mm:ss'),
        AccountHeadImg: model.AccountHeadImg && thumbnailAddressOf(model.AccountHeadImg),
        pictures: (ScheduleItemRecordingImgList ?? []).map(pictureOf),
      }),
    ),
  }
}

const nodePage = pagedAction<{ AuditDimension: number; IsDeleted: false }, PlanNode>('ScheduleGetScheduleItemPageList')

/**
 * `AuditDimension` 1: nodes that wait for the user. 2: nodes that he has dealt with. 3: nodes that were copied to him.
 */
export async function ScheduleGetScheduleItemPageList(AuditDimension: number, page: Parameters<typeof nodePage>[1]) {
  const answer = await nodePage({ AuditDimension, IsDeleted: false }, page)
  return { ...answer, Items: answer.Items.map((node) => ({ ...node, ReportTime: dayText(node.ReportTime) })) }
}

/** The values of the form for a report on a node. */
export interface NodeReportForm {
  /** Stays the same when the report is sent again, so that the server stores it only once. */
  saveLocalTime: string
  Content: string
  pics: PhotoRecord[]
  /** True if the author reports the node as completed. A reviewer then has to confirm it. */
  done: boolean
  ReviewerID: string
  Reviewer: string
  /** Id of the last event by others that the author has seen, to notice newer ones. Not sent. */
  seen?: string
}

export function ProgressReport(ScheduleItemID: string, report: NodeReportForm, files: readonly UploadedFile[]) {
  const { saveLocalTime, Content, done, ReviewerID, Reviewer } = report
  const content: NodeReport = {
    ScheduleItemRecordingModel: {
      ScheduleItemID,
      Content,
      RecordingType: done ? PLAN_NODE_REPORT_TYPE.COMPLETION : PLAN_NODE_REPORT_TYPE.STAGE,
      ...(done && { ReviewerID, Reviewer }),
    },
    ScheduleItemRecordingImgList: numberedImageRecords(files),
  }
  return sendRecordExclusively({ saveLocalTime }, (post) => post('ProgressReport', content))
}

const decision = (key: EndpointKey) => (content: NodeDecision, saveLocalTime: string) =>
  sendRecordExclusively({ saveLocalTime }, (post) => post(key, content))

export const ScheduleApproved = decision('ScheduleApproved')
export const ScheduleReject = decision('ScheduleReject')
