import { DBUtils } from '@/db'
import { localRecords } from '@/sync/localRecords'
import { unitKey, withAddresses } from './fill'
import type { FillRow } from './records'

/** The units that were changed since their form was opened. Whoever leaves it decides whether they become part of the draft. */
const CHANGES = 't_local_information_collection_unit'

/** What somebody has begun of a task and not submitted. */
export interface FillDraft {
  InfoGetTaskID: string
  data: FillRow[]
  /** Identifies the submission through every attempt. Empty as long as nothing was entered: then it is nobody's work. */
  saveLocalTime: string
}

const drafts = localRecords<FillDraft>('t_local_information_collection', { key: 'InfoGetTaskID' })

interface ChangedUnit extends Omit<FillDraft, 'data'> {
  /** Of the task and the unit. */
  key: string
  row: FillRow
}

/** The draft, and what a form that never was left has changed since. */
export async function readDraft(InfoGetTaskID: string) {
  const draft = await drafts.read(InfoGetTaskID).catch(() => undefined)
  const changes = await DBUtils.sql.select<ChangedUnit>(CHANGES, { InfoGetTaskID }).catch(() => [])
  return {
    data: draft?.data,
    changes: changes.map(({ row }) => row),
    saveLocalTime: draft?.saveLocalTime || changes[0]?.saveLocalTime,
  }
}

/** Some units, at every pause in the work: hundreds would take too long. */
export const saveChanges = ({ data, ...draft }: FillDraft) =>
  DBUtils.saveRecords(
    CHANGES,
    'key',
    withAddresses(data).map((row): ChangedUnit => ({
      ...draft,
      key: `${draft.InfoGetTaskID} ${unitKey(row.InfoGetFillModel)}`,
      row,
    })),
  )

export const dropChanges = (InfoGetTaskID: string) => DBUtils.deleteStored(CHANGES, { InfoGetTaskID })

/** All units of the task, whether the user has come to them or not. */
export const saveDraft = (draft: FillDraft) => drafts.save({ ...draft, data: withAddresses(draft.data) })

export async function removeDraft(InfoGetTaskID: string) {
  await drafts.drop({ InfoGetTaskID })
  await dropChanges(InfoGetTaskID)
}
