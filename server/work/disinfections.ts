/*
 * Lists the disinfection areas of a project together with the disinfections stored for one day,
 * and adds new disinfections. A new record takes its project from the stored area, not from the
 * request. The write goes through `performOnce`, whose `correct` callback updates the record that
 * an earlier run has already made.
 */
import { randomUUID } from 'node:crypto'
import type {
  DisinfectionArea,
  DisinfectionRecord,
  NewDisinfection,
} from '../../src/services/epidemicPrevention/records'
import { timeWithDashes, throwRefusal, type SignedCall } from '../action'
import { requireProject } from '../company/access'
import { omitFields } from '../company/lists'
import { performOnce } from '../company/receipts'
import { defineTable } from '../store/table'

interface StoredArea extends DisinfectionArea {
  ProjectID: string
}

interface Disinfection extends DisinfectionRecord {
  DisinfectionID: string
  ProjectID: string
  /** Day of the disinfection, as "yyyy/MM/dd". */
  CheckDate: string
  ObjIndex: number
}

export const disinfectionAreas = defineTable<StoredArea>('disinfectionArea', 'AreaID', { project: 'ProjectID' })
export const disinfections = defineTable<Disinfection>('disinfection', 'DisinfectionID', { project: 'ProjectID' })

export function readDisinfectionAreas(
  call: SignedCall,
  { ProjectID, CheckDate }: { ProjectID: string; CheckDate: string },
) {
  // Comes before both reads, so a refusal leaves nothing to return.
  requireProject(call, ProjectID)
  return {
    AreaList: call.store
      .table(disinfectionAreas)
      .where({ ProjectID })
      .map((area) => omitFields(area, 'ProjectID')),
    AntiepidemicAreaList: call.store.table(disinfections).where({ ProjectID, CheckDate }),
  }
}

export function addDisinfection(call: SignedCall<NewDisinfection>): void {
  const {
    store,
    asker: { account },
    content: { AreaID, CheckDate, ObjIndex, Remark, Appendix },
  } = call
  // An unknown area ends the call here, before anything is written.
  const { ProjectID } = store.table(disinfectionAreas).get(AreaID) ?? throwRefusal('该消杀区域不存在')
  // Only these two fields change in a correction; area, day and index stay as first stored. A
  // missing remark becomes an empty string.
  const given = { Remark: Remark ?? '', Appendix }
  // The action returns the new DisinfectionID, and `correct` gets it back as `id`.
  performOnce(
    call,
    `disinfect area ${AreaID}`,
    () =>
      store.table(disinfections).put({
        DisinfectionID: randomUUID(),
        ProjectID,
        AreaID,
        CheckDate,
        ObjIndex,
        ...given,
        CreaterName: account.UserName,
        CreateTime: timeWithDashes(),
      }).DisinfectionID,
    { correct: (id) => void store.table(disinfections).update(id, given) },
  )
}
