import { reactive, watch } from 'vue'
import {
  type CascaderItem,
  cascaderItem,
  chooseEntry,
  chosenEntries,
  type ColumnNumber,
  nameEntries,
} from '@/components/filterBar/items'
import { type Manners, useLoader } from '@/components/list'
import { classTree, getMaterialTypeList, type MaterialType } from '@/services/materialAcceptance'
import type { TreeNode } from '@/utils'

type ClassNode = TreeNode<MaterialType>

const TITLE = '材料分类'
const COLUMNS: ColumnNumber[] = [1, 2, 3]

/** The way to a class below which no other stands, by the place on each level. */
function pathToLeaf(nodes: readonly ClassNode[], id: string): number[] | null {
  for (const [place, { obj, children }] of nodes.entries()) {
    if (!children.length && obj.MaterialTypeID === id) return [place]
    const rest = pathToLeaf(children, id)
    if (rest) return [place, ...rest]
  }
  return null
}

/** Chooses the class as if somebody had tapped his way to it. */
export function presetLeaf(item: CascaderItem<ClassNode>, id: string) {
  const path = pathToLeaf(item.cascaderObject[1].list, id)
  if (!path) return
  path.slice(0, COLUMNS.length).forEach((place, level) => chooseEntry(item, COLUMNS[level]!, place, false))
  nameEntries(item)
}

/** A filter by class over a list; `begin` says what it shows once the classes are there. */
export function useClassFilter(
  begin: (item: CascaderItem<ClassNode>, classes: readonly MaterialType[]) => void,
  manners: Manners,
  disabled = false,
) {
  const classes = useLoader({ ...manners, load: () => getMaterialTypeList() })
  const item = reactive(
    cascaderItem<ClassNode>(TITLE, [], { resetTitle: TITLE, disabled, source: classes }),
  ) as CascaderItem<ClassNode>
  watch(
    () => classes.data,
    (list) => {
      if (!list) return
      item.cascaderObject[1].list = classTree(list)
      begin(item, list)
    },
  )
  return {
    item,
    /** The ids of the chosen classes, from the top. */
    chosen: () => chosenEntries(item).map(({ obj }) => obj.MaterialTypeID),
    /** What could not be loaded gets another try. */
    open() {
      if (classes.failure) classes.retry()
    },
  }
}
