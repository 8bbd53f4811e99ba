import { DBUtils } from '@/db'
import type { CheckItem, CommonProblem } from '@/services/baseData'
import { PROBLEM_TYPE } from '@/services/checkProblems/actions'
import { sortedByCreateTime, distinct, logAndReturn, type TreeNode, Utils } from '@/utils'

/** A check item with the name of the item or profession above it. */
export interface CheckItemWithParent extends CheckItem {
  ParentCheckItemFullName: string
  /** Only in the list of recently used items: the path to the item, such as "土建>钢筋工程>间距". */
  showText?: string
  /** Only in search results: the path to the item, such as "土建>钢筋工程>间距". */
  text?: string
}

export type CheckItemNode = TreeNode<CheckItemWithParent>

export interface CheckItemTrees {
  quality: CheckItemNode[]
  safety: CheckItemNode[]
}

export type FoundProblem = CommonProblem & Pick<CheckItem, 'CheckItemType'>

export interface CheckItemFindings {
  items: CheckItemWithParent[]
  problems: FoundProblem[]
}

/** `ParentCheckItemID` of the professions, which have nothing above them. No record has this id. */
const NO_PARENT = '99999999-9999-9999-9999-999999999999'

/**
 * Creates a tree with the professions at the top and their check items below. Sorts the items by creation, and the
 * professions by their oldest item.
 */
export function createCheckItemTree(items: readonly CheckItem[]): CheckItemNode[] {
  const names = new Map(items.map(({ CheckItemID, CheckItemName }) => [CheckItemID, CheckItemName]))
  const placed = sortedByCreateTime(items).map((item): CheckItemWithParent => {
    const parent = names.get(item.ParentCheckItemID)
    return {
      ...item,
      ParentCheckItemID: parent ? item.ParentCheckItemID : item.ProfessionID,
      ParentCheckItemFullName: parent ?? item.ProfessionName,
    }
  })
  const professions = distinct(placed, 'ProfessionID').map((item): CheckItemWithParent => ({
    ...item,
    CheckItemID: item.ProfessionID,
    CheckItemName: item.ProfessionName,
    ParentCheckItemID: NO_PARENT,
  }))
  const rows = [...professions, ...placed]
  return Utils.transformTreeData(rows, 'CheckItemName', 'desc', 'CheckItemID', 'ParentCheckItemID')
}

/** Reads the check items from the phone, as one tree for quality and one for safety. */
export async function readCheckItemTrees(): Promise<CheckItemTrees> {
  const items = await DBUtils.sql.select<CheckItem>('t_check_item')
  const treeOf = (type: CheckItem['CheckItemType']) =>
    createCheckItemTree(items.filter(({ CheckItemType }) => Number(CheckItemType) === type))
  return { quality: treeOf(1), safety: treeOf(2) }
}

const lastItems = ({ title, children, obj }: CheckItemNode, path: string): CheckItemWithParent[] =>
  children.length ? children.flatMap((child) => lastItems(child, `${path}${title}>`)) : [{ ...obj, text: path + title }]

/** Finds the lowest items whose own title, or a title above them, contains the text. */
const findItems = (nodes: readonly CheckItemNode[], text: string, path = ''): CheckItemWithParent[] =>
  nodes.flatMap((node) =>
    node.title.includes(text) ? lastItems(node, path) : findItems(node.children, text, `${path}${node.title}>`),
  )

const allItems = (nodes: readonly CheckItemNode[]): CheckItemWithParent[] =>
  nodes.flatMap(({ obj, children }) => [obj, ...allItems(children)])

/** Finds common problems of the daily inspection by their description. Leaves out problems of top-level check items. */
async function findProblems(professions: readonly CheckItemNode[], text: string): Promise<FoundProblem[]> {
  const lower = professions.flatMap(({ children }) => children.flatMap((item) => allItems(item.children)))
  const types = new Map(lower.map(({ CheckItemID, CheckItemType }) => [CheckItemID, CheckItemType]))
  const rows = await DBUtils.sql
    .like<CommonProblem>('t_problem', { ProblemDescription: text })
    .catch(logAndReturn('findProblems', []))
  return rows.flatMap((row) => {
    const CheckItemType = types.get(row.CheckItemID)
    // Compares again, because the database treats "%" and "_" in the text as wildcards.
    const isMeant = row.ProblemDescription.toLowerCase().includes(text.toLowerCase())
    return CheckItemType && isMeant && Number(row.ProblemType) === PROBLEM_TYPE.DAILY ? [{ ...row, CheckItemType }] : []
  })
}

/** Finds check items and common problems by a text. If the problems can't be read, returns the items alone. */
export async function findCheckItems({ quality, safety }: CheckItemTrees, text: string): Promise<CheckItemFindings> {
  const nodes = [...quality, ...safety]
  return { items: findItems(nodes, text), problems: await findProblems(nodes, text) }
}

/** Reads the problem descriptions that forms offer for a check item. */
export const readCommonProblems = (CheckItemID: string) =>
  DBUtils.sql.select<CommonProblem>('t_problem', { CheckItemID })
