/*
 * Synchronises process acceptances. One queue sends applications and decisions, and
 * `sendAcceptance` tells from the record which of three actions applies. If the server answers
 * that another user was faster, the phone's copies are deleted before the failure goes on to the
 * queue. Downloads spread each nested record over six tables, listed in `tables` with their keys,
 * and the same list drives that deletion.
 */
import { refusalOf, RESPONSE_STATE } from '@/app/request'
import { DBUtils } from '@/db'
import type { ReportProgress, SyncArea } from '../area'
import { contentForProjects, downloadChanges, type ProjectsContent } from '../download'
import { uploadNewPictures } from '../pictures'
import { type PostRecord, type RecordQueue, type QueuedRecord, sendRecordQueue, WAITING_RECORD_FIELDS } from '../queue'
import { pictureAddressesInColumn, ignoreProgress, createChangedRowsWriter } from '../store'

interface Point {
  ProcessAcceptancePointModel: { ID?: string; AcceptancePointID: string; ProcessAcceptanceID: string }
  ProcessAcceptancePointImgList: object[] | null
}

interface AcceptanceRecord {
  ProcessAcceptanceModel: { ProcessAcceptanceID: string; ProcessAcceptanceItemName?: string; PositionStr?: string }
  ProcessAcceptanceAaccountList: object[] | null
  ProcessAcceptanceSiteList: object[] | null
  ProcessAcceptanceSiteLog: object[] | null
  ProcessAcceptancePointList: Point[] | null
}

/**
 * `IsPass` is a boolean for a decision, and null or absent for an application.
 */
type QueuedAcceptance = AcceptanceRecord & QueuedRecord & { ID?: string; IsPass?: boolean | null }

/**
 * Maps each table to the column that identifies its rows. `storeAcceptances` writes by these keys,
 * while `forgetHandled` uses just the names and deletes by `ProcessAcceptanceID`. A table added
 * here therefore needs that column, and rows in `storeAcceptances`.
 */
const tables = {
  t_process_ProcessAcceptanceModel: 'ProcessAcceptanceID',
  t_process_ProcessAcceptanceAaccountList: 'ID',
  t_process_ProcessAcceptanceSiteList: 'ID',
  t_process_ProcessAcceptanceSiteLog: 'ID',
  t_process_ProcessAcceptancePointModel: 'ID',
  t_process_ProcessAcceptancePointImgList: 'BusinessFileID',
}

async function withSentPhotos(points: Point[], report: ReportProgress): Promise<Point[]> {
  const readyPoints: Point[] = []
  // Points are handled one after another, so their order is kept and the progress rises evenly. A
  // failed upload ends the loop, and the record isn't posted.
  for (const point of points) {
    readyPoints.push({
      ...point,
      ProcessAcceptancePointImgList: await uploadNewPictures(point.ProcessAcceptancePointImgList ?? []),
    })
    // Leaves the last tenth for the post: after two of four points it reports 45. Without points
    // the loop doesn't run, which also avoids a division by zero.
    report((readyPoints.length / points.length) * 90)
  }
  return readyPoints
}

/** Sends a first application, a new one after a rejection, or the decision about an application. */
async function sendAcceptance(record: QueuedAcceptance, report: ReportProgress, post: PostRecord) {
  const { ID, IsPass, saveLocalTime } = record
  // Tests the type, not the truth of the value: false is a decision as well, namely a rejection.
  const isDecision = typeof IsPass === 'boolean'
  // An application counts as the first as long as the record has no entries in its log.
  const isFirst = !isDecision && !record.ProcessAcceptanceSiteLog?.length
  // A first application sends all its points. Otherwise, points that already have an `ID` are left
  // out: of three points, two with an `ID`, one is sent.
  const points = (record.ProcessAcceptancePointList ?? []).filter(
    ({ ProcessAcceptancePointModel }) => isFirst || !ProcessAcceptancePointModel.ID,
  )
  const ProcessAcceptancePointList = await withSentPhotos(points, report)
  if (isDecision) {
    // A decision sends these four fields and not the rest of the record, unlike an application.
    const decision = { ID, IsPass, saveLocalTime, ProcessAcceptancePointList }
    await post('ProcessAcceptanceAccepting', [decision])
  } else {
    const action = isFirst ? 'ProcessAcceptanceBatchCreate' : 'ProcessAcceptanceBatchUpdate'
    // The reduced points with their uploaded photos replace those of the record.
    await post(action, [{ ...record, ProcessAcceptancePointList }])
  }
}

/**
 * When another user has already handled some acceptances, deletes the phone's outdated copies of them. Throws the
 * failure again.
 */
async function forgetHandled(failure: unknown): Promise<never> {
  const refusal = refusalOf(failure)
  // Any other failure, or a refusal without a list, gives an empty list, and nothing is deleted.
  const handled =
    refusal?.State === RESPONSE_STATE.ALREADY_HANDLED && Array.isArray(refusal.Callback) ? refusal.Callback : []
  if (handled.length) {
    for (const table of Object.keys(tables)) {
      // An error in one table is ignored, so that it neither keeps the other tables from being
      // cleared nor hides the original failure.
      await DBUtils.sql.delete(table, { ProcessAcceptanceID: handled }).catch(() => undefined)
    }
  }
  // The queue still has to learn that the record was not accepted, so deleting the copies doesn't
  // count as success.
  throw failure
}

/**
 * Copies the point's ids onto each image, because the images lie in a table of their own and would
 * otherwise lose their connection to the point and the acceptance. They are spread last and win
 * over properties of the same name in the image.
 */
function picturesOf({ ProcessAcceptancePointModel: point, ProcessAcceptancePointImgList }: Point): object[] {
  const { AcceptancePointID, ProcessAcceptanceID, ID } = point
  return (ProcessAcceptancePointImgList ?? []).map((image) => ({
    ...image,
    AcceptancePointID,
    ProcessAcceptanceID,
    ID,
  }))
}

/** Stores acceptances, and returns the addresses of their photos. */
export async function storeAcceptances(records: AcceptanceRecord[]): Promise<string[]> {
  // Holds one list per record, in the order of `records`; the index used below depends on that.
  const pictures = records.map(({ ProcessAcceptancePointList }) =>
    (ProcessAcceptancePointList ?? []).flatMap(picturesOf),
  )
  // The first picture is also stored with the acceptance itself, as `fristImg`. An acceptance
  // without pictures doesn't get the property, since spreading undefined adds nothing.
  const rows: Record<keyof typeof tables, object[]> = {
    t_process_ProcessAcceptanceModel: records.map(({ ProcessAcceptanceModel }, index) => ({
      ...ProcessAcceptanceModel,
      ...(pictures[index]?.[0] && { fristImg: pictures[index][0] }),
    })),
    t_process_ProcessAcceptanceAaccountList: records.flatMap((record) => record.ProcessAcceptanceAaccountList ?? []),
    t_process_ProcessAcceptanceSiteList: records.flatMap((record) => record.ProcessAcceptanceSiteList ?? []),
    t_process_ProcessAcceptanceSiteLog: records.flatMap((record) => record.ProcessAcceptanceSiteLog ?? []),
    t_process_ProcessAcceptancePointModel: records.flatMap(({ ProcessAcceptancePointList }) =>
      (ProcessAcceptancePointList ?? []).map(({ ProcessAcceptancePointModel }) => ProcessAcceptancePointModel),
    ),
    t_process_ProcessAcceptancePointImgList: pictures.flat(),
  }
  // The tables are written at the same time. If one write fails the call rejects, though others
  // may already have been stored.
  await Promise.all(
    Object.entries(tables).map(([table, key]) =>
      createChangedRowsWriter(table, key)(rows[table as keyof typeof tables]),
    ),
  )
  return pictureAddressesInColumn(rows.t_process_ProcessAcceptancePointImgList as { FileUrl?: string }[], 'FileUrl')
}

const queue: RecordQueue<QueuedAcceptance> = {
  table: 't_local_acceptance',
  waiting: WAITING_RECORD_FIELDS,
  // The handler is attached to each record's sending, so copies are cleaned up before the queue
  // deals with the failure.
  send: (record, report, post) => sendAcceptance(record, report, post).catch(forgetHandled),
  // Falls back on the position when the item has no name, then on a fixed text. `??` passes over
  // null and undefined but keeps an empty name.
  label: ({ ProcessAcceptanceModel: model }) => model?.ProcessAcceptanceItemName ?? model?.PositionStr ?? '工序验收',
}

/** Sends the applications and decisions that wait; drafts stay on the phone. */
export const AllSynchronizeBuildingList = (progress: ReportProgress = ignoreProgress) =>
  sendRecordQueue(queue, progress)

export const SynchronizeProcessAcceptanceSiteList = ({ ProjectGuidList }: ProjectsContent, progress?: ReportProgress) =>
  downloadChanges(
    {
      content: { ProjectGuidList },
      action: 'SynchronizeProcessAcceptanceSiteList',
      group: 'ProcessAcceptanceSiteList',
      store: createChangedRowsWriter('t_process_status', 'ID'),
      sortedBy: 'ID',
    },
    progress,
  )

export const SynchronizeProcessAcceptanceList = ({ ProjectGuidList }: ProjectsContent, progress?: ReportProgress) =>
  downloadChanges(
    {
      content: { ProjectGuidList },
      action: 'SynchronizeProcessAcceptanceList',
      group: 'ProcessAcceptanceList',
      store: storeAcceptances,
      // The id lies inside a nested model, so a function finds it; the rows of the status list
      // above have it at the top and simply name the field.
      idOf: ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel.ProcessAcceptanceID,
    },
    progress,
  )

export default {
  steps: [
    { section: 'updata', order: 4, name: '上传工序', queue, run: ({ report }) => AllSynchronizeBuildingList(report) },
    {
      section: 'procedure',
      order: 36,
      name: '同步楼栋状态',
      needsProjects: true,
      // Gets an empty context list no differently from a full one; `needsProjects` is what leaves
      // the step out when there are no projects.
      run: ({ projects, report }) => SynchronizeProcessAcceptanceSiteList(contentForProjects(projects), report),
    },
    {
      section: 'procedure',
      order: 37,
      name: '同步工序验收',
      needsProjects: true,
      run: ({ projects, report }) => SynchronizeProcessAcceptanceList(contentForProjects(projects), report),
    },
  ],
  pictures: { t_process_ProcessAcceptancePointImgList: { columns: ['FileUrl'] } },
} satisfies SyncArea
