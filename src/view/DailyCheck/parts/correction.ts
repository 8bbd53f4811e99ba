import type { NewestRecordOptions } from '@/components/form/newest'
import { lastEdit } from '@/services/edits'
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
 * Creates a reader of the check's present version. `shown` is the number of checks on the page: the reader searches
 * these and some more, since newer checks may have moved this one down.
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
  lastEditor: lastEdit,
})
