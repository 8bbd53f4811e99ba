import type { Loader } from '@/components/list'

interface Item {
  /** The text on the bar: the filter's name, or its current choice. */
  title: string
  /** The filter's name, shown again when the choice is cleared. The bar sets it. */
  resetTitle?: string
  disabled?: boolean
  /** The loader of the options. Until they arrive, the panel shows a loading sign or the failure. */
  source?: Pick<Loader<unknown>, 'data' | 'failure' | 'retry'>
}

export interface ListFilterItem<Option extends object = object> extends Item {
  mode: 'list'
  data: Option[]
  /** The field with an option's text. */
  showName: string
  selectedIndex: number | null
  /** Hides the entry "全部", which clears the choice. */
  hideAllItem?: boolean
  /** For a filter in which an option is always chosen. It doesn't count as a set filter. */
  isScope?: boolean
}

export interface CascaderEntry {
  title: string
  children: this[]
}

export type CascaderColumnNumber = 1 | 2 | 3

interface Column<Entry> {
  selectedIndex: number | null
  list: Entry[]
}

export interface CascaderFilterItem<Entry extends CascaderEntry = CascaderEntry> extends Item {
  mode: 'cascader'
  cascaderObject: Record<CascaderColumnNumber, Column<Entry>>
  /** Shows a button that confirms the choice; a tap on an entry alone doesn't report it. */
  showConfirm?: boolean
}

/** A filter whose panel shows the page's own controls, from the bar's slot `slotName`. */
export interface SlotFilterItem extends Item {
  mode: 'slot'
  slotName: string
  showSlotFooter?: boolean
  /** Returns how many filters in the panel are set. */
  count?: () => number
}

export type FilterItem = ListFilterItem | CascaderFilterItem | SlotFilterItem

const COLUMNS: CascaderColumnNumber[] = [1, 2, 3]

export function createListFilter<Option extends object>(
  title: string,
  data: Option[],
  showName: keyof Option & string,
  more: Partial<ListFilterItem<Option>> = {},
): ListFilterItem<Option> {
  return { mode: 'list', title, data, showName, selectedIndex: null, ...more }
}

export function createCascaderFilter<Entry extends CascaderEntry>(
  title: string,
  entries: Entry[],
  more: Partial<CascaderFilterItem<Entry>> = {},
): CascaderFilterItem<Entry> {
  const column = (list: Entry[]) => ({ selectedIndex: null, list })
  return { mode: 'cascader', title, cascaderObject: { 1: column(entries), 2: column([]), 3: column([]) }, ...more }
}

export function createSlotFilter(title: string, slotName: string, more: Partial<SlotFilterItem> = {}): SlotFilterItem {
  return { mode: 'slot', title, slotName, showSlotFooter: true, ...more }
}

/** Counts the filters that are set; the others are null or undefined. */
export const countSetFilterFields = (values: object) =>
  Object.values(values).filter((value) => value !== null && value !== undefined).length

/** Returns how many filters of the item are set. */
export function countSetFilters(item: FilterItem): number {
  if (item.mode === 'slot') return item.count?.() ?? 0
  if (item.mode === 'list') return Number(item.selectedIndex !== null && !item.isScope)
  return Number(item.cascaderObject[1].selectedIndex !== null)
}

/**
 * Returns the chosen option. Without a choice it doesn't read `data`: otherwise lists that depend on the choice would
 * reload when the options arrive.
 */
export function chosenFilterOption<Option extends object>(item: ListFilterItem<Option>): Option | undefined {
  return item.selectedIndex === null ? undefined : item.data[item.selectedIndex]
}

/** Returns the chosen entry of each column; columns without a choice are left out. */
export function chosenCascaderEntries<Entry extends CascaderEntry>({
  cascaderObject,
}: CascaderFilterItem<Entry>): Entry[] {
  return COLUMNS.flatMap((column) => {
    const { selectedIndex, list } = cascaderObject[column]
    const entry = selectedIndex === null ? undefined : list[selectedIndex]
    return entry ? [entry] : []
  })
}

export function chooseFilterOption(item: ListFilterItem, index: number | null) {
  item.selectedIndex = index
  const option = chosenFilterOption(item) as Record<string, unknown> | undefined
  item.title = option ? String(option[item.showName] ?? '') : (item.resetTitle ?? '')
}

/**
 * Chooses an entry and shows its children in the next column. Choices in later columns are cleared, unless `repeated`:
 * the user has tapped the same entry twice in a row.
 */
export function chooseCascaderEntry(
  item: CascaderFilterItem,
  column: CascaderColumnNumber,
  index: number,
  repeated: boolean,
) {
  const { 1: first, 2: second, 3: third } = item.cascaderObject
  if (!repeated) {
    if (column === 1) {
      second.selectedIndex = null
      third.list = []
    }
    third.selectedIndex = null
  }
  const chosen = { 1: first, 2: second, 3: third }[column]
  chosen.selectedIndex = index
  if (column < 3) item.cascaderObject[(column + 1) as CascaderColumnNumber].list = chosen.list[index]!.children
}

export function showCascaderEntriesInTitle(item: CascaderFilterItem) {
  item.title = chosenCascaderEntries(item)
    .map(({ title }) => title)
    .join('-')
}

export function clearCascaderEntries(item: CascaderFilterItem) {
  for (const column of COLUMNS) item.cascaderObject[column].selectedIndex = null
  item.cascaderObject[2].list = []
  item.cascaderObject[3].list = []
  item.title = item.resetTitle ?? ''
}
