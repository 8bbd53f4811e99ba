import { randomUUID } from 'node:crypto'
import type {
  DisinfectionArea,
  DisinfectionRecord,
  NewDisinfection,
} from '../../src/services/epidemicPrevention/records'
import { dashTime, refuse, type SignedCall } from '../action'
import { needProject } from '../company/access'
import { without } from '../company/lists'
import { once } from '../company/receipts'
import { defineTable } from '../store/table'

interface StoredArea extends DisinfectionArea {
  ProjectID: string
}

interface Disinfection extends DisinfectionRecord {
  DisinfectionID: string
  ProjectID: string
  /** The day on which it was done, "yyyy/MM/dd". */
  CheckDate: string
  ObjIndex: number
}

export const disinfectionAreas = defineTable<StoredArea>('disinfectionArea', 'AreaID', { project: 'ProjectID' })
export const disinfections = defineTable<Disinfection>('disinfection', 'DisinfectionID', { project: 'ProjectID' })

export function readAreas(call: SignedCall, { ProjectID, CheckDate }: { ProjectID: string; CheckDate: string }) {
  needProject(call, ProjectID)
  return {
    AreaList: call.store
      .table(disinfectionAreas)
      .where({ ProjectID })
      .map((area) => without(area, 'ProjectID')),
    AntiepidemicAreaList: call.store.table(disinfections).where({ ProjectID, CheckDate }),
  }
}

export function addDisinfection(call: SignedCall<NewDisinfection>): void {
  const {
    store,
    asker: { account },
    content: { AreaID, CheckDate, ObjIndex, Remark, Appendix },
  } = call
  const { ProjectID } = store.table(disinfectionAreas).get(AreaID) ?? refuse('该消杀区域不存在')
  const given = { Remark: Remark ?? '', Appendix }
  once(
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
        CreateTime: dashTime(),
      }).DisinfectionID,
    { correct: (id) => void store.table(disinfections).update(id, given) },
  )
}
