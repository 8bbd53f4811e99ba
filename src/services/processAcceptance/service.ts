import { serverAction } from '@/app/request/actions'
import {
  AllSynchronizeBuildingList,
  storeAcceptances,
  SynchronizeProcessAcceptanceList,
  SynchronizeProcessAcceptanceSiteList,
} from '@/sync/areas/processAcceptance'
import { acceptanceDrafts, pointResultsEnteredOnPhone } from './form'
import type { PointResultWithPhotos, ProcessAcceptanceRecord } from './records'
import { Abolished, GetListAcceptancePoint, GetSingleProcessAcceptance } from '.'

interface Decision {
  ID: string
  IsPass: boolean
  ProcessAcceptancePointList: PointResultWithPhotos[]
}

const batchCreate = serverAction<ProcessAcceptanceRecord[]>('ProcessAcceptanceBatchCreate')
const batchUpdate = serverAction<ProcessAcceptanceRecord[]>('ProcessAcceptanceBatchUpdate')
const accepting = serverAction<Decision[]>('ProcessAcceptanceAccepting')

/** Requests, downloads and drafts of process acceptances. */
export const ProcessAcceptanceService = {
  GetSingleProcessAcceptance,
  GetListAcceptancePoint,
  ProcessAcceptanceBatchCreate: (records: ProcessAcceptanceRecord[]) => batchCreate(records),
  /** Sends only results without an id: the server already has those with an id, which are removed from `records`. */
  ProcessAcceptanceBatchUpdate(records: ProcessAcceptanceRecord[]) {
    for (const record of records) record.ProcessAcceptancePointList = pointResultsEnteredOnPhone(record)
    return batchUpdate(records)
  },
  ProcessAcceptanceAccepting: (records: Decision[]) =>
    accepting(
      records.map(({ ID, IsPass, ProcessAcceptancePointList }) => ({ ID, IsPass, ProcessAcceptancePointList })),
    ),
  Abolished: (id: string) => Abolished(id),
  ReassignProcessAcceptance: serverAction<unknown>('ReassignProcessAcceptance'),
  SynchronizeProcessAcceptanceSiteList,
  SynchronizeProcessAcceptanceList,
  async InsertTableHandle(records: Parameters<typeof storeAcceptances>[0]) {
    await storeAcceptances(records)
  },
  AllSynchronizeBuildingList: () => AllSynchronizeBuildingList(),
  /** Saves a draft in place of the one with the same key, and deletes other drafts that match the second argument. */
  updateInsert: acceptanceDrafts.save,
}
