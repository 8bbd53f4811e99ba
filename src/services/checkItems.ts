import { DBUtils } from '@/db'
import type { CheckItem, CommonProblem } from '@/services/baseData'
import { PROBLEM_TYPE } from '@/services/checkProblems/actions'
import { byTime, distinct, logged, type TreeNode, Utils } from '@/utils'

/** A check item as it stands below its profession, or below another item. */
export interface PlacedCheckItem extends CheckItem {
  ParentCheckItemFullName: string
  /** The way to it, where it was chosen among the recent ones. */
  showText?: string
  /** The same, where a search found it. */
  text?: string
}

export type CheckItemNode = TreeNode<PlacedCheckItem>

export interface CheckItemTrees {
  quality: CheckItemNode[]
  safety: CheckItemNode[]
}

export type FoundProblem = CommonProblem & Pick<CheckItem, 'CheckItemType'>

export interface CheckItemFindings {
  items: PlacedCheckItem[]
  problems: FoundProblem[]
}

/** Of a profession: nothing has this id. */
const NO_PARENT = '99999999-9999-9999-9999-999999999999'

/** Professions at the top, in the order in which they came to their first item. */
export function checkItemTree(items: readonly CheckItem[]): CheckItemNode[] {
  const names = new Map(items.map(({ CheckItemID, CheckItemName }) => [CheckItemID, CheckItemName]))
  const placed = byTime(items).map((item): PlacedCheckItem => {
    const parent = names.get(item.ParentCheckItemID)
    return {
      ...item,
      ParentCheckItemID: parent ? item.ParentCheckItemID : item.ProfessionID,
      ParentCheckItemFullName: parent ?? item.ProfessionName,
    }
  })
  const professions = distinct(placed, 'ProfessionID').map((item): PlacedCheckItem => ({
    ...item,
    CheckItemID: item.ProfessionID,
    CheckItemName: item.ProfessionName,
    ParentCheckItemID: NO_PARENT,
  }))
  const rows = [...professions, ...placed]
  return Utils.transformTreeData(rows, 'CheckItemName', 'desc', 'CheckItemID', 'ParentCheckItemID')
}

/** Those that the last synchronisation brought. */
export async function checkItemTrees(): Promise<CheckItemTrees> {
  const items = await DBUtils.sql.select<CheckItem>('t_check_item')
  const treeOf = (type: CheckItem['CheckItemType']) =>
    checkItemTree(items.filter(({ CheckItemType }) => Number(CheckItemType) === type))
  return { quality: treeOf(1), safety: treeOf(2) }
}

const lastItems = ({ title, children, obj }: CheckItemNode, path: string): PlacedCheckItem[] =>
  children.length ? children.flatMap((child) => lastItems(child, `${path}${title}>`)) : [{ ...obj, text: path + title }]

/** Below a title that holds the text, everything is found. */
const findItems = (nodes: readonly CheckItemNode[], text: string, path = ''): PlacedCheckItem[] =>
  nodes.flatMap((node) =>
    node.title.includes(text) ? lastItems(node, path) : findItems(node.children, text, `${path}${node.title}>`),
  )

const allItems = (nodes: readonly CheckItemNode[]): PlacedCheckItem[] =>
  nodes.flatMap(({ obj, children }) => [obj, ...allItems(children)])

/** Only the problems of items that stand below another item can be found. */
async function findProblems(professions: readonly CheckItemNode[], text: string): Promise<FoundProblem[]> {
  const lower = professions.flatMap(({ children }) => children.flatMap((item) => allItems(item.children)))
  const types = new Map(lower.map(({ CheckItemID, CheckItemType }) => [CheckItemID, CheckItemType]))
  const rows = await DBUtils.sql
    .like<CommonProblem>('t_problem', { ProblemDescription: text })
    .catch(logged('findProblems', []))
  return rows.flatMap((row) => {
    const CheckItemType = types.get(row.CheckItemID)
    // The database takes "%" and "_" for any character.
    const isMeant = row.ProblemDescription.toLowerCase().includes(text.toLowerCase())
    return CheckItemType && isMeant && Number(row.ProblemType) === PROBLEM_TYPE.DAILY ? [{ ...row, CheckItemType }] : []
  })
}

/** Check items and common problems whose names hold the text. Items are found also where problems can't be read. */
export async function findCheckItems({ quality, safety }: CheckItemTrees, text: string): Promise<CheckItemFindings> {
  const nodes = [...quality, ...safety]
  return { items: findItems(nodes, text), problems: await findProblems(nodes, text) }
}

/** The descriptions on offer for a check item. */
export const problemsOfItem = (CheckItemID: string) => DBUtils.sql.select<CommonProblem>('t_problem', { CheckItemID })
