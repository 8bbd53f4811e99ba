import { DBUtils } from '@/db'
import { createLocalRecordStore } from '@/sync/localRecords'
import { collectionUnitKey, withAnswerFileAddresses } from './fill'
import type { FillRow } from './records'

/**
 * Table with the units that the user has changed in the open form. When he leaves the form, he decides whether to save
 * them in the draft.
 */
const CHANGES = 't_local_information_collection_unit'

/** The unsubmitted answers to a task. */
export interface FillDraft {
  InfoGetTaskID: string
  data: FillRow[]
  /**
   * Identifies the submission, so that the server accepts it only once. Empty if the user has entered nothing: such a
   * draft doesn't count as unsent work.
   */
  saveLocalTime: string
}

const drafts = createLocalRecordStore<FillDraft>('t_local_information_collection', { key: 'InfoGetTaskID' })

interface ChangedUnit extends Omit<FillDraft, 'data'> {
  /** Ids of the task and the unit. */
  key: string
  row: FillRow
}

/** Reads the draft, and unsaved changes from a form that was interrupted, for example by a crash. */
export async function readCollectionDraft(InfoGetTaskID: string) {
  const draft = await drafts.read(InfoGetTaskID).catch(() => undefined)
  const changes = await DBUtils.sql.select<ChangedUnit>(CHANGES, { InfoGetTaskID }).catch(() => [])
  return {
    data: draft?.data,
    changes: changes.map(({ row }) => row),
    saveLocalTime: draft?.saveLocalTime || changes[0]?.saveLocalTime,
  }
}

/** Saves changed units in a table of their own: saving the whole draft at each pause in typing would take too long. */
export const saveChangedCollectionUnits = ({ data, ...draft }: FillDraft) =>
  DBUtils.saveRecords(
    CHANGES,
    'key',
    withAnswerFileAddresses(data).map((row): ChangedUnit => ({
      ...draft,
      key: `${draft.InfoGetTaskID} ${collectionUnitKey(row.InfoGetFillModel)}`,
      row,
    })),
  )

export const deleteChangedCollectionUnits = (InfoGetTaskID: string) => DBUtils.deleteStored(CHANGES, { InfoGetTaskID })

/** Saves all units of the task, also those without answers. */
export const saveCollectionDraft = (draft: FillDraft) =>
  drafts.save({ ...draft, data: withAnswerFileAddresses(draft.data) })

export async function deleteCollectionDraft(InfoGetTaskID: string) {
  await drafts.drop({ InfoGetTaskID })
  await deleteChangedCollectionUnits(InfoGetTaskID)
}
