import type { Loader } from '@/components/list'

interface Item {
  /** What the bar shows: at first the item's name, then the present choice. */
  title: string
  /** The name again, for when the choice is cleared; the bar notes it by itself. */
  resetTitle?: string
  disabled?: boolean
  /** Where its options come from, if they take their time: the panel says so, or why there are none. */
  source?: Pick<Loader<unknown>, 'data' | 'failure' | 'retry'>
}

export interface ListItem<Option extends object = object> extends Item {
  mode: 'list'
  data: Option[]
  /** The option's field that is shown. */
  showName: string
  selectedIndex: number | null
  /** No entry takes the choice back. */
  hideAllItem?: boolean
  /** It says what is listed, and one option always holds: that is no filter. */
  isScope?: boolean
}

export interface CascaderEntry {
  title: string
  children: this[]
}

export type ColumnNumber = 1 | 2 | 3

interface Column<Entry> {
  selectedIndex: number | null
  list: Entry[]
}

export interface CascaderItem<Entry extends CascaderEntry = CascaderEntry> extends Item {
  mode: 'cascader'
  cascaderObject: Record<ColumnNumber, Column<Entry>>
  /** Choices count once they are confirmed. */
  showConfirm?: boolean
}

/** The page's own controls, in the bar's slot of that name. */
export interface SlotItem extends Item {
  mode: 'slot'
  slotName: string
  showSlotFooter?: boolean
  /** How many of the filters behind it hold now. */
  count?: () => number
}

export type FilterItem = ListItem | CascaderItem | SlotItem

const COLUMNS: ColumnNumber[] = [1, 2, 3]

export function listItem<Option extends object>(
  title: string,
  data: Option[],
  showName: keyof Option & string,
  more: Partial<ListItem<Option>> = {},
): ListItem<Option> {
  return { mode: 'list', title, data, showName, selectedIndex: null, ...more }
}

export function cascaderItem<Entry extends CascaderEntry>(
  title: string,
  entries: Entry[],
  more: Partial<CascaderItem<Entry>> = {},
): CascaderItem<Entry> {
  const column = (list: Entry[]) => ({ selectedIndex: null, list })
  return { mode: 'cascader', title, cascaderObject: { 1: column(entries), 2: column([]), 3: column([]) }, ...more }
}

export function slotItem(title: string, slotName: string, more: Partial<SlotItem> = {}): SlotItem {
  return { mode: 'slot', title, slotName, showSlotFooter: true, ...more }
}

/** Of filters that are null while nothing is chosen. */
export const countOf = (values: object) =>
  Object.values(values).filter((value) => value !== null && value !== undefined).length

/** How many filters of the item hold now. */
export function countSet(item: FilterItem): number {
  if (item.mode === 'slot') return item.count?.() ?? 0
  if (item.mode === 'list') return Number(item.selectedIndex !== null && !item.isScope)
  return Number(item.cascaderObject[1].selectedIndex !== null)
}

/** Looks at the options only for a choice: a list that follows it isn't loaded again when they arrive. */
export function chosenOption<Option extends object>(item: ListItem<Option>): Option | undefined {
  return item.selectedIndex === null ? undefined : item.data[item.selectedIndex]
}

/** The chosen entry of each column, as far as the choice goes. */
export function chosenEntries<Entry extends CascaderEntry>({ cascaderObject }: CascaderItem<Entry>): Entry[] {
  return COLUMNS.flatMap((column) => {
    const { selectedIndex, list } = cascaderObject[column]
    const entry = selectedIndex === null ? undefined : list[selectedIndex]
    return entry ? [entry] : []
  })
}

export function chooseOption(item: ListItem, index: number | null) {
  item.selectedIndex = index
  const option = chosenOption(item) as Record<string, unknown> | undefined
  item.title = option ? String(option[item.showName] ?? '') : (item.resetTitle ?? '')
}

/** `repeated`: the entry was the last one tapped; its column's choice then stands, with what hangs on it. */
export function chooseEntry(item: CascaderItem, column: ColumnNumber, index: number, repeated: boolean) {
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
  if (column < 3) item.cascaderObject[(column + 1) as ColumnNumber].list = chosen.list[index]!.children
}

export function nameEntries(item: CascaderItem) {
  item.title = chosenEntries(item)
    .map(({ title }) => title)
    .join('-')
}

export function clearEntries(item: CascaderItem) {
  for (const column of COLUMNS) item.cascaderObject[column].selectedIndex = null
  item.cascaderObject[2].list = []
  item.cascaderObject[3].list = []
  item.title = item.resetTitle ?? ''
}
