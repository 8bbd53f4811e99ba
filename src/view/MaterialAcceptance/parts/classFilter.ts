import { reactive, watch } from 'vue'
import {
  type CascaderFilterItem,
  createCascaderFilter,
  chooseCascaderEntry,
  chosenCascaderEntries,
  type CascaderColumnNumber,
  showCascaderEntriesInTitle,
} from '@/components/filterBar/items'
import { type LoadingOptions, useLoader } from '@/components/list'
import { materialTypeTree, getMaterialTypeList, type MaterialType } from '@/services/materialAcceptance'
import type { TreeNode } from '@/utils'

type ClassNode = TreeNode<MaterialType>

const TITLE = '材料分类'
const COLUMNS: CascaderColumnNumber[] = [1, 2, 3]

/**
 * Returns the path to a material type, as one index for each level. Returns null if the type is missing or has
 * subtypes.
 */
function pathToLeaf(nodes: readonly ClassNode[], id: string): number[] | null {
  for (const [place, { obj, children }] of nodes.entries()) {
    if (!children.length && obj.MaterialTypeID === id) return [place]
    const rest = pathToLeaf(children, id)
    if (rest) return [place, ...rest]
  }
  return null
}

/** Selects a material type in the filter. Does nothing for a type with subtypes. */
export function preselectMaterialType(item: CascaderFilterItem<ClassNode>, id: string) {
  const path = pathToLeaf(item.cascaderObject[1].list, id)
  if (!path) return
  path.slice(0, COLUMNS.length).forEach((place, level) => chooseCascaderEntry(item, COLUMNS[level]!, place, false))
  showCascaderEntriesInTitle(item)
}

/**
 * The filter by material type above a list. `begin` is called with the types once they have loaded, and can preselect
 * one.
 */
export function useMaterialTypeFilter(
  begin: (item: CascaderFilterItem<ClassNode>, classes: readonly MaterialType[]) => void,
  loadingOptions: LoadingOptions,
  disabled = false,
) {
  const classes = useLoader({ ...loadingOptions, load: () => getMaterialTypeList() })
  const item = reactive(
    createCascaderFilter<ClassNode>(TITLE, [], { resetTitle: TITLE, disabled, source: classes }),
  ) as CascaderFilterItem<ClassNode>
  watch(
    () => classes.data,
    (list) => {
      if (!list) return
      item.cascaderObject[1].list = materialTypeTree(list)
      begin(item, list)
    },
  )
  return {
    item,
    /** Ids of the chosen types, from the top level down. */
    chosen: () => chosenCascaderEntries(item).map(({ obj }) => obj.MaterialTypeID),
    /** Call it when the filter opens: it loads the types again if that has failed before. */
    open() {
      if (classes.failure) classes.retry()
    },
  }
}
