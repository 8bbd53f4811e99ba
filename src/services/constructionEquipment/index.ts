import type { PagedResult } from '@/app/request'
import { action, type Page, paged } from '@/app/request/actions'
import { ENUMS } from '@/config/enums'
import { type CheckProblemModel, listed } from '@/services/checkProblems'
import { groupBy, timeText } from '@/utils'
import type { Equipment, EquipmentDetails, EquipmentRecord, EquipmentRecordRow, InspectedItem } from './records'

export type * from './records'

/** There is more as long as the total isn't reached. */
async function page<Row>(asked: Promise<PagedResult<Row>>, { PageNumber, PageSize }: Page): Promise<PagedResult<Row>> {
  const { Items, TotalItems } = await asked
  return { Items, TotalItems, CurrentPage: PageNumber, TotalPages: Math.ceil(TotalItems / PageSize) }
}

interface EquipmentWish {
  ProjectID: string
  EnableStatus: 1
  OrderBy: string
}

const equipmentPage = paged<EquipmentWish, Equipment>('getEquipmentItemsByPage')

/** Those in use on a project, the most alarming first. */
export const getEquipmentItemsByPage = (ProjectID: string, wish: Page) =>
  page(equipmentPage({ ProjectID, EnableStatus: 1, OrderBy: 'Status DESC,CreateTime DESC' }, wish), wish)

const FROM_EQUIPMENT = 7

const problemPage = paged<{ ProID: string; ProblemType: number; OrderBy: string }, CheckProblemModel>('getCheckProblemItems')

/** What inspections of a project's machines have found. */
export async function getCheckProblemItems(ProID: string, wish: Page) {
  const wanted = { ProID, ProblemType: FROM_EQUIPMENT, OrderBy: 'CreateTime DESC' }
  const answer = await page(problemPage(wanted, wish), wish)
  return { ...answer, Items: answer.Items.map((row) => ({ ...listed(row), positionText: row.BuildingName ?? '' })) }
}

export const getConstructionEquipmentInfo = action<string, EquipmentDetails>('getConstructionEquipmentInfo')

export interface CheckGroup {
  title: string
  children: { title: string; obj: InspectedItem }[]
}

const checkTree = (items: readonly InspectedItem[]): CheckGroup[] =>
  Array.from(groupBy(items, ({ GroupName }) => GroupName), ([title, group]) =>
    ({ title, children: group.map((obj) => ({ title: obj.Content, obj })) }))

const recordInfo = action<string, EquipmentRecord>('getConstructionEquipmentRecordInfo')

export async function getConstructionEquipmentRecordInfo(MEIRID: string) {
  const record = await recordInfo(MEIRID)
  return { ...record, CheckitemTree: checkTree(record.RecordItemList ?? []) }
}

const states = ENUMS.CONSTRUCTION_EQUIPMENT_STATUS
const UNKNOWN = -1

/** As rows show it. */
export const equipmentState = ({ Status }: { Status: number }) => states[Status] ?? states[UNKNOWN]!

export const equipmentTitle = ({ ParameterExtName, Position }: Equipment) => `${ParameterExtName}(${Position})`
export const recordTitle = ({ CreateTime }: EquipmentRecordRow) => `${timeText(CreateTime, 'yyyyMMdd')}巡检记录`
