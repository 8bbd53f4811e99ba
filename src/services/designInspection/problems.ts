import { serverAction } from '@/app/request/actions'
import { post } from '@/app/request'
import { DBUtils } from '@/db'
import type { PhotoRecord } from '@/native/photos/records'
import { createLocalRecordStore } from '@/sync/localRecords'
import { namedFileRecords, sendPhotos } from '@/sync/photos'
import { sendRecordExclusively } from '@/sync/queue'
import { ignoreProgress } from '@/sync/store'
import { registerSentPhotosAsDownloaded } from '@/sync/tracking'
import { sortedByCreateTime } from '@/utils'
import { designStatusAfterStep } from './actions'
import { withUploadedDesignPhotos } from './photos'
import type {
  DesignCheckItem,
  DesignPosition,
  DesignProblemAnswer,
  DesignProblemBody,
  DesignTrackingEntry,
  DesignTransfer,
} from './records'
import { updateDesignProblemCopies } from './stored'

/** A design problem as the phone stores it. By `saveLocalTime` the server recognises a repeated request. */
export interface LocalDesignProblem extends DesignProblemBody {
  saveLocalTime: string
  /** 0: a draft. */
  missionStatus: number
}

type Sent = DesignProblemBody & { saveLocalTime: string }

const sending =
  (key: 'CreateDesignInspectionCheckProblem' | 'UpdateDsProblem') =>
  ({ saveLocalTime, CheckProblemModel, BaseInfoModel }: Sent) =>
    sendRecordExclusively(
      { saveLocalTime },
      async (send) =>
        (await send(key, await withUploadedDesignPhotos({ CheckProblemModel, BaseInfoModel }, ignoreProgress)))
          .PostContent,
    )

export const CreateDesignInspectionCheckProblem = sending('CreateDesignInspectionCheckProblem')
export const UpdateDsProblem = sending('UpdateDsProblem')
/** Uploads the photos of a problem before the problem itself is sent, and returns the problem with their addresses. */
export const uploadDesignProblemPhotos = (body: DesignProblemBody) => withUploadedDesignPhotos(body, ignoreProgress)
export const GetDsCheckProblemInfos = serverAction<string, DesignProblemAnswer>('GetDsCheckProblemInfos')

/** Gives a problem to another principal. Throws if the request fails or the response has no content. */
export async function ReAssignPrincipaler(wish: DesignTransfer, saveLocalTime: string): Promise<void> {
  if (!(await post('ReAssignPrincipaler', { PostContent: wish, saveLocalTime })).PostContent)
    throw new Error('ReAssignPrincipaler answered nothing')
  await updateDesignProblemCopies([wish.DesignInspectionCheckProblemID], { PrincipalID: wish.PrincipalID })
}

const transferProblems = serverAction<DesignTransfer[]>('BathReAssignPrincipaler')

/** Gives several problems to the same new principal. */
export async function BathReAssignPrincipaler(
  ids: readonly string[],
  principal: Omit<DesignTransfer, 'DesignInspectionCheckProblemID'>,
  saveLocalTime: string,
): Promise<void> {
  await transferProblems(
    ids.map((DesignInspectionCheckProblemID) => ({ DesignInspectionCheckProblemID, ...principal })),
    { saveLocalTime },
  )
  await updateDesignProblemCopies(ids, { PrincipalID: principal.PrincipalID })
}

interface Step {
  saveLocalTime: string
  tracking: DesignTrackingEntry['ProblemTracking']
  photos: PhotoRecord[]
  /** Called when the photos are uploaded, which may take minutes. Throws if the step has become late. */
  assertNotLate: () => Promise<void>
}

/** Sends a step on a problem with its photos. The phone keeps the sent photos, and needn't download them again. */
export const BatchCreateTrack = ({ saveLocalTime, tracking, photos, assertNotLate }: Step) =>
  sendRecordExclusively({ saveLocalTime }, async (send) => {
    const files = await sendPhotos(photos, ignoreProgress)
    await registerSentPhotosAsDownloaded(photos, files)
    const ProblemImagesList = namedFileRecords(files).map((file, index) => ({ ...file, index }))
    await assertNotLate()
    await send('BatchCreateTrack', [{ ProblemTracking: tracking, ProblemImagesList }])
    const Status = designStatusAfterStep(tracking.ProblemTrackingType)
    if (Status) await updateDesignProblemCopies([tracking.DesignInspectionCheckProblemID], { Status })
  })

export const designProblemDrafts = createLocalRecordStore<LocalDesignProblem>('t_local_dsProblem')

export interface DesignLevel {
  key: string
  value: string
}

export async function readDesignProblemLevels(): Promise<DesignLevel[]> {
  const [row] = await DBUtils.sql.select<{ Value: string | DesignLevel[] }>('t_design_inspection_parameter', {
    Code: 'G',
  })
  const levels = typeof row?.Value === 'string' ? (JSON.parse(row.Value) as DesignLevel[] | null) : row?.Value
  return levels ?? []
}

export const readDesignProblemPositions = async (DesignInspectionBatchID: string) =>
  sortedByCreateTime(
    await DBUtils.sql.select<DesignPosition>('t_design_inspection_position', { DesignInspectionBatchID }),
  )

export const DsInspectionCheckItemList = serverAction<{ DesignInspectionTemplateID: string }, DesignCheckItem[] | null>(
  'DesignInspectionCheckItemList',
)

/** Reads the check items of a template: from the server if `online`, otherwise from the phone. */
export const readDesignCheckItems = async (DesignInspectionTemplateID: string, online: boolean) =>
  sortedByCreateTime(
    (await (online
      ? DsInspectionCheckItemList({ DesignInspectionTemplateID })
      : DBUtils.sql.select<DesignCheckItem>('t_design_inspection_checkItemList', { DesignInspectionTemplateID }))) ??
      [],
  )

/** The chosen item and all items above it, the top one first. */
export function designCheckItemPath(items: readonly DesignCheckItem[], chosen: DesignCheckItem): DesignCheckItem[] {
  const byId = new Map(items.map((item) => [item.DesignInspectionCheckItemID, item]))
  const path = new Set<DesignCheckItem>()
  for (let item: DesignCheckItem | undefined = chosen; item && !path.has(item); item = byId.get(item.ParentID))
    path.add(item)
  return [...path].reverse()
}
