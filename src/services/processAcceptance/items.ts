import { DBUtils } from '@/db'
import { sortedByCreateTime, distinct, type TreeNode, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { ProcessAcceptanceItem } from './records'

export type ProcessItemNode = TreeNode<ProcessAcceptanceItem>

const KEY_ITEM = 1

const isOrdinary = ({ obj }: ProcessItemNode) => Number(Number(obj.AcceptanceSubject) !== KEY_ITEM)

/** Moves key items to the front, and keeps the order otherwise. */
const keyItemsFirst = (nodes: ProcessItemNode[]): ProcessItemNode[] =>
  nodes
    .map((node) => ({ ...node, children: keyItemsFirst(node.children) }))
    .sort((one, other) => isOrdinary(one) - isOrdinary(other))

/** Arranges the process items in a tree below their professions. */
function processItemTree(items: readonly ProcessAcceptanceItem[]): ProcessItemNode[] {
  const rows = sortedByCreateTime(
    items.map((item) => ({
      ...item,
      ParentProcessAcceptanceItemID:
        item.ParentProcessAcceptanceItemID === NO_ID ? item.ProfessionID : item.ParentProcessAcceptanceItemID,
    })),
  )
  const professions = distinct(rows, 'ProfessionID').map((item) => ({
    ...item,
    ProcessAcceptanceItemID: item.ProfessionID,
    ProcessAcceptanceItemName: item.ProfessionName,
    ParentProcessAcceptanceItemID: NO_ID,
  }))
  const tree = Utils.transformTreeData(
    [...professions, ...rows],
    'ProcessAcceptanceItemName',
    'desc',
    'ProcessAcceptanceItemID',
    'ParentProcessAcceptanceItemID',
  )
  return tree.map((profession) => ({ ...profession, children: keyItemsFirst(profession.children) }))
}

/** Reads the tree of process items from the phone. They are the same for all projects. */
export const readStoredProcessItemTree = async () =>
  processItemTree(await DBUtils.sql.select<ProcessAcceptanceItem>('t_process_acceptance'))

/** A process item that the user has chosen, with the id and name of its tree node. */
export type ChosenProcessItem = ProcessAcceptanceItem & { id: string; name: string }

const MAX_RECENT = 10

/** Adds a chosen item at the end of the recent ones. Only the ten that were chosen last stay. */
export const addRecentProcessItem = (recent: readonly ChosenProcessItem[], item: ChosenProcessItem) =>
  [...recent.filter((each) => each.ProcessAcceptanceItemID !== item.ProcessAcceptanceItemID), item].slice(-MAX_RECENT)
