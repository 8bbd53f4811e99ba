import type { Newest } from '@/components/form/newest'
import { lastEditor } from '@/services/edits'
import { AntiepidemicDetectionInformationGetPage, type DetectionRecord } from '@/services/epidemicPrevention'
import { answerOf } from '@/utils/flags'

const PAGE = 20

export const checksOf = (PRID: string) => ({ PRID, OrderBy: 'CreateTime DESC' })

/** A check as the dialog edits it. */
export const filled = (record: Readonly<DetectionRecord>): DetectionRecord => ({
  ...record,
  Temperature: record.Temperature || null,
  IsDiscomfort: answerOf(record.IsDiscomfort),
  Remark: record.Remark ?? '',
})

/** How it stands among those of its worker by now: newer ones may have come since `shown` were read. */
export const newestCheck = (PRID: string, DIID: string, shown: number): Newest<DetectionRecord> => ({
  async read() {
    const { Items } = await AntiepidemicDetectionInformationGetPage(checksOf(PRID), {
      PageNumber: 1,
      PageSize: shown + PAGE,
    })
    const found = Items?.find((record) => record.DIID === DIID)
    return found ? filled(found) : {}
  },
  changed: lastEditor,
})
