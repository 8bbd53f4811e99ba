import { getRequestObject, http } from '@/app/request'
import { action } from '@/app/request/actions'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import type { Report } from '@/sync/area'
import { WAITING } from '@/sync/queue'
import { noReport, storeChanges } from '@/sync/store'
import { MeasurePointsDetailGetList } from './copies'
import { MeasureService } from './measures'
import { sentRow } from './points'
import type { LocalPointsDetail, MeasurePointsDetail } from './records'
import { TABLES } from './tables'

const save = action<MeasurePointsDetail[], MeasurePointsDetail[]>('MeasurePointsDetailSave')

/** Saves and downloads points without their record. Points measured in this application are sent inside it. */
export const MeasurePointsService = {
  async MeasurePointsDetailSave(rows: MeasurePointsDetail[]): Promise<MeasurePointsDetail[]> {
    const saved = await save(rows)
    await storeChanges(TABLES.POINTS, 'ID')([...saved])
    return saved
  },

  SaveMeasure: MeasureService.SaveMeasure,

  async AllSynchronizeMeasurePointsDetailSave(progress: Report = noReport): Promise<[] | undefined> {
    const rows = await DBUtils.sql.select<LocalPointsDetail>(TABLES.LOCAL_POINTS, WAITING).catch(() => undefined)
    if (!rows) return undefined
    if (!rows.length) return []
    await http.post(REQUEST_URL.get('MeasurePointsDetailSave')!, getRequestObject({ PostContent: rows.map(sentRow) }), {
      onUploadProgress: ({ loaded, total }) => {
        if (total) progress(Math.floor((loaded / total) * 100))
      },
    })
    await DBUtils.sql.delete(TABLES.LOCAL_POINTS, { saveLocalTime: rows.map(({ saveLocalTime }) => saveLocalTime) })
    return []
  },

  MeasurePointsDetailGetList,
}
