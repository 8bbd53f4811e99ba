import { randomUUID } from 'node:crypto'
import { type SignedCall, slashTime } from '../action'
import { once } from '../company/receipts'
import { defineTable } from '../store/table'

interface Line {
  MeasureDetailID?: string
  [field: string]: unknown
}

export interface Measurement {
  MeasureID: string
  ProID: string
  MeasureModel: Record<string, unknown>
  MeasureDetailList: Line[]
  ImgFileList: object[]
}

export const measurements = defineTable<Measurement>('measurement', 'MeasureID', { project: 'ProID' })

export interface MeasureWish {
  MeasureModel: { MeasureID?: string | null; ProID: string; [field: string]: unknown }
  MeasureDetailList?: Line[] | null
  ImgFileList?: object[] | null
  saveLocalTime?: string | number
}

/** A place that is measured again keeps its record. */
export function saveMeasurement(call: SignedCall, wish: MeasureWish): string {
  const { MeasureModel: model, MeasureDetailList, ImgFileList } = wish
  const save = (MeasureID: string) => call.store.table(measurements).put({
    MeasureID, ProID: model.ProID, ImgFileList: ImgFileList ?? [],
    MeasureModel: {
      CreateTime: slashTime(), CreaterID: call.asker.account.ID, ...model, MeasureID,
      UpdateName: call.asker.account.UserName, UpdateTime: slashTime(),
    },
    MeasureDetailList: (MeasureDetailList ?? [])
      .map(line => ({ ...line, MeasureID, MeasureDetailID: line.MeasureDetailID || randomUUID() })),
  }).MeasureID
  return once(call, 'measurement', wish.saveLocalTime, () => save(model.MeasureID || randomUUID()), save)
}
