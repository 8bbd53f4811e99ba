import type { Newest } from '@/components/form/newest'
import { lastEdit } from '@/services/edits'
import { AntiepidemicDetectionInformationGetPage, type DetectionRecord } from '@/services/epidemicPrevention'
import { readYesNoAnswer } from '@/utils/flags'

const PAGE = 20

export const checksOf = (PRID: string) => ({ PRID, OrderBy: 'CreateTime DESC' })

/** Converts a stored check to the values that the dialog can edit. */
export const filled = (record: Readonly<DetectionRecord>): DetectionRecord => ({
  ...record,
  Temperature: record.Temperature || null,
  IsDiscomfort: readYesNoAnswer(record.IsDiscomfort),
  Remark: record.Remark ?? '',
})

/**
 * Reads the present version of a check. `shown` is the number of checks on the page: newer ones may have moved this one
 * further down the list.
 */
export const newestCheck = (PRID: string, DIID: string, shown: number): Newest<DetectionRecord> => ({
  async read() {
    const { Items } = await AntiepidemicDetectionInformationGetPage(checksOf(PRID), {
      PageNumber: 1,
      PageSize: shown + PAGE,
    })
    const found = Items?.find((record) => record.DIID === DIID)
    return found ? filled(found) : {}
  },
  changed: lastEdit,
})
