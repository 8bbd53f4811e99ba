import { createRequestBody, http } from '@/app/request'
import { serverAction } from '@/app/request/actions'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import type { ReportProgress } from '@/sync/area'
import { WAITING_RECORD_FIELDS } from '@/sync/queue'
import { ignoreProgress, createChangedRowsWriter } from '@/sync/store'
import { MeasurePointsDetailGetList } from './copies'
import { MeasureService } from './measures'
import { withoutLocalPointFields } from './points'
import type { LocalPointsDetail, MeasurePointsDetail } from './records'
import { MEASURE_TABLES } from './tables'

const save = serverAction<MeasurePointsDetail[], MeasurePointsDetail[]>('MeasurePointsDetailSave')

/**
 * Saves and downloads points measured on plans. `SaveMeasure` sends a whole record, the other functions handle points
 * alone.
 */
export const MeasurePointsService = {
  async MeasurePointsDetailSave(rows: MeasurePointsDetail[]): Promise<MeasurePointsDetail[]> {
    const saved = await save(rows)
    await createChangedRowsWriter(MEASURE_TABLES.POINTS, 'ID')([...saved])
    return saved
  },

  SaveMeasure: MeasureService.SaveMeasure,

  async AllSynchronizeMeasurePointsDetailSave(progress: ReportProgress = ignoreProgress): Promise<[] | undefined> {
    const rows = await DBUtils.sql
      .select<LocalPointsDetail>(MEASURE_TABLES.LOCAL_POINTS, WAITING_RECORD_FIELDS)
      .catch(() => undefined)
    if (!rows) return undefined
    if (!rows.length) return []
    await http.post(
      REQUEST_URL.get('MeasurePointsDetailSave')!,
      createRequestBody({ PostContent: rows.map(withoutLocalPointFields) }),
      {
        onUploadProgress: ({ loaded, total }) => {
          if (total) progress(Math.floor((loaded / total) * 100))
        },
      },
    )
    await DBUtils.sql.delete(MEASURE_TABLES.LOCAL_POINTS, {
      saveLocalTime: rows.map(({ saveLocalTime }) => saveLocalTime),
    })
    return []
  },

  MeasurePointsDetailGetList,
}
