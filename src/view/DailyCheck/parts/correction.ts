import type { NewestRecordOptions } from '@/components/form/newest'
import { lastEditorAndTime } from '@/services/edits'
import { AntiepidemicDetectionInformationGetPage, type DetectionRecord } from '@/services/epidemicPrevention'
import { readYesNoAnswer } from '@/utils/flags'

const PAGE = 20

export const workerHealthChecksQuery = (PRID: string) => ({ PRID, OrderBy: 'CreateTime DESC' })

/** Converts a stored check to the values that the dialog can edit. */
export const toEditableHealthCheck = (record: Readonly<DetectionRecord>): DetectionRecord => ({
  ...record,
  Temperature: record.Temperature || null,
  IsDiscomfort: readYesNoAnswer(record.IsDiscomfort),
  Remark: record.Remark ?? '',
})

/**
 * Returns a `read` function that loads the newest version of a health check. It searches more than the `shown` checks
 * on the page, since newer checks may have moved this one down.
 */
export const createNewestHealthCheckReader = (
  PRID: string,
  DIID: string,
  shown: number,
): NewestRecordOptions<DetectionRecord> => ({
  async read() {
    const { Items } = await AntiepidemicDetectionInformationGetPage(workerHealthChecksQuery(PRID), {
      PageNumber: 1,
      PageSize: shown + PAGE,
    })
    const found = Items?.find((record) => record.DIID === DIID)
    return found ? toEditableHealthCheck(found) : {}
  },
  lastEditor: lastEditorAndTime,
})
