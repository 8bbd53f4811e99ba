import { DBUtils } from '@/db'
import { withAddresses } from './fill'
import type { FillRow } from './records'

const TABLE = 't_local_information_collection'
const KEY = 'InfoGetTaskID'

/** What somebody has begun of a task and not submitted. */
export interface FillDraft {
  InfoGetTaskID: string
  data: FillRow[]
  /** Identifies the submission through every attempt. */
  saveLocalTime: string
}

export const readDraft = async (InfoGetTaskID: string) =>
  (await DBUtils.sql.select<FillDraft>(TABLE, { InfoGetTaskID }).catch(() => []))[0]

/** All units of the task, whether the user has come to them or not. */
export const saveDraft = ({ data, ...draft }: FillDraft) =>
  DBUtils.saveRecords(TABLE, KEY, { ...draft, data: withAddresses(data) })

export async function removeDraft(InfoGetTaskID: string): Promise<void> {
  if (await readDraft(InfoGetTaskID)) await DBUtils.sql.delete(TABLE, { InfoGetTaskID })
}
