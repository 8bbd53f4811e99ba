import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import { type CheckProblemModel, withProblemRowTexts, PROBLEM_TYPE } from '@/services/checkProblems'
import { groupBy, timeText } from '@/utils'
import type { Equipment, EquipmentDetails, EquipmentRecord, EquipmentRecordRow, InspectedItem } from './records'
import { equipmentStates } from './states'

export type * from './records'

interface EquipmentWish {
  ProjectID: string
  EnableStatus: 1
  OrderBy: string
}

const equipmentPage = pagedAction<EquipmentWish, Equipment>('getEquipmentItemsByPage', { byTotal: true })

/** The machines in use on a project; those with warnings first. */
export const getEquipmentItemsByPage = (ProjectID: string, wish: PagingFields) =>
  equipmentPage({ ProjectID, EnableStatus: 1, OrderBy: 'Status DESC,CreateTime DESC' }, wish)

const problemPage = pagedAction<{ ProID: string; ProblemType: number; OrderBy: string }, CheckProblemModel>(
  'getCheckProblemItems',
  { byTotal: true },
)

/** The problems that inspections of a project's machines have found. */
export async function getCheckProblemItems(ProID: string, wish: PagingFields) {
  const answer = await problemPage({ ProID, ProblemType: PROBLEM_TYPE.EQUIPMENT, OrderBy: 'CreateTime DESC' }, wish)
  return {
    ...answer,
    Items: answer.Items.map((row) => ({ ...withProblemRowTexts(row), positionText: row.BuildingName ?? '' })),
  }
}

const equipmentInfo = serverAction<string, EquipmentDetails | null>('getConstructionEquipmentInfo')

/** Returns null if the machine was deleted: old messages may still lead to it. */
export async function getConstructionEquipmentInfo(MEID: string) {
  const details = await equipmentInfo(MEID)
  return details?.MechanicalEquipmentModel ? details : null
}

export interface InspectedItemGroup {
  title: string
  children: { title: string; obj: InspectedItem }[]
}

const checkTree = (items: readonly InspectedItem[]): InspectedItemGroup[] =>
  Array.from(
    groupBy(items, ({ GroupName }) => GroupName),
    ([title, group]) => ({ title, children: group.map((obj) => ({ title: obj.Content, obj })) }),
  )

const recordInfo = serverAction<string, EquipmentRecord>('getConstructionEquipmentRecordInfo')

export async function getConstructionEquipmentRecordInfo(MEIRID: string) {
  const record = await recordInfo(MEIRID)
  return { ...record, CheckitemTree: checkTree(record.RecordItemList ?? []) }
}

const UNKNOWN = -1

/** Text and colour of a machine's status. */
export const equipmentStatusLabel = ({ Status }: { Status: number }) =>
  equipmentStates[Status] ?? equipmentStates[UNKNOWN]!

export const equipmentTitle = ({ ParameterExtName, Position }: Equipment) =>
  `${ParameterExtName ?? ''}(${Position ?? ''})`
export const inspectionRecordTitle = ({ CreateTime }: EquipmentRecordRow) =>
  `${timeText(CreateTime, 'yyyyMMdd')}巡检记录`
