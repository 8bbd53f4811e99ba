import { DBUtils } from '@/db'
import { byTime, distinct, type TreeNode, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { ProcessAcceptanceItem } from './records'

export type ItemNode = TreeNode<ProcessAcceptanceItem>

const KEY_ITEM = 1

const isOrdinary = ({ obj }: ItemNode) => Number(Number(obj.AcceptanceSubject) !== KEY_ITEM)

/** Key items come first; otherwise the order stays. */
const keyItemsFirst = (nodes: ItemNode[]): ItemNode[] =>
  nodes
    .map((node) => ({ ...node, children: keyItemsFirst(node.children) }))
    .sort((one, other) => isOrdinary(one) - isOrdinary(other))

/** The process items below their professions, the oldest first. */
function processItemTree(items: readonly ProcessAcceptanceItem[]): ItemNode[] {
  const rows = byTime(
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

/** Those that the last synchronisation brought, whatever the project. */
export const storedProcessItems = async () =>
  processItemTree(await DBUtils.sql.select<ProcessAcceptanceItem>('t_process_acceptance'))

/** An item as it was chosen. */
export type ChosenItem = ProcessAcceptanceItem & { id: string; name: string }

const MOST = 10

/** The first ten different items that were ever chosen; they keep their places. */
export const withRecent = (recent: readonly ChosenItem[], item: ChosenItem) =>
  distinct([...recent, item], 'ProcessAcceptanceItemID').slice(0, MOST)
