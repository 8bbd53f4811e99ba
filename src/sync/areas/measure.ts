import { post } from '@/app/request'
import type { Report, SyncArea } from '../area'
import { downloadChanges } from '../download'
import { type Photo, sendPhotos } from '../photos'
import { type QueuedRecord, sendingStep, WAITING } from '../queue'
import { storeChanges } from '../store'

interface MeasureRecord {
  MeasureModel: { MeasureID: string; MeasureItemName?: string; IsDeleted?: boolean }
  MeasureDetailList: object[] | null
  ImgFileList: object[] | null
}

type QueuedMeasure = MeasureRecord & QueuedRecord & { onlineImg?: object[] | null }

async function sendMeasure(record: QueuedMeasure, report: Report) {
  const files = await sendPhotos((record.ImgFileList ?? []) as Photo[], (percent) => report(percent * 0.9))
  const added = files.map(({ Address, FileName, FileType }) =>
    ({ FileUrl: Address, BusinessFileName: FileName, FileType }))
  await post('BatchSaveMeasure', { PostContent: [{ ...record, ImgFileList: [...added, ...(record.onlineImg ?? [])] }] })
}

async function storeMeasures(records: MeasureRecord[]) {
  const heads = records.map(({ MeasureModel, ImgFileList }) => ({ ...MeasureModel, picUrl: ImgFileList }))
  await storeChanges('t_measureList_measureModel', 'MeasureID')(heads)
  // Measured anew, a record may have fewer lines than before.
  const lines = records.map(({ MeasureModel: { MeasureID } }) => ({ MeasureID, IsDeleted: true }))
  await storeChanges('t_measureList_MeasureDetailList', 'MeasureID')(lines)
  const present = records.filter(({ MeasureModel }) => !MeasureModel.IsDeleted)
  await storeChanges('t_measureList_MeasureDetailList', 'MeasureDetailID')(
    present.flatMap(({ MeasureDetailList }) => MeasureDetailList ?? []))
}

export default {
  steps: [
    sendingStep<QueuedMeasure>(5, '上传实测实量', {
      table: 't_local_quantity', waiting: WAITING, send: sendMeasure,
      label: ({ MeasureModel }) => MeasureModel?.MeasureItemName ?? '实测实量',
    }),
    {
      section: 'measuredRealQuantity', order: 38, name: '同步实测实量', needsProjects: true,
      run: ({ projects, report }) => downloadChanges({
        action: 'SynchronizeMeasureList', group: 'MeasureListData', owners: (projects ?? []).map(({ ProID }) => ProID),
        ownersField: 'ProjectGuidList', store: storeMeasures,
      }, report),
    },
  ],
} satisfies SyncArea
