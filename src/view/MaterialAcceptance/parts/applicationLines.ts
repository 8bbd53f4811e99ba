import type { MaterialAcceptanceItem } from '@/services/materialAcceptance'
import type { ListedSealing } from '@/services/materialSealing'

/** A line as the editor hands it back: one that was there before knows its place. */
export type EditedLine = MaterialAcceptanceItem & { index?: number }

export function putLine(lines: MaterialAcceptanceItem[], { index, ...line }: EditedLine) {
  if (typeof index === 'number') lines[index] = line
  else lines.push({ ...line, IsDeleted: false })
}

/** The server is told of a line that it has; of others it never hears. */
export function removeLine(lines: MaterialAcceptanceItem[], index: number) {
  if (lines[index]?.MaterialAcceptanceItemID) lines[index].IsDeleted = true
  else lines.splice(index, 1)
}

const content = ['MaterialName', 'BrandName', 'MaterialAcceptanceItemModel', 'Spec', 'UnitName'] as const

/** What tells a line from the others. A new one has no id before it has arrived: it goes by what it says. */
export const lineName = (line: Partial<MaterialAcceptanceItem>, known: ReadonlySet<unknown>): unknown =>
  known.has(line.MaterialAcceptanceItemID)
    ? line.MaterialAcceptanceItemID
    : content.map((field) => line[field] ?? '').join('\n')

/** How much comes, and in which unit, is for the user to add. */
export const lineOfSample = (sample: ListedSealing): MaterialAcceptanceItem => ({
  ...sample,
  IsDeleted: false,
  EntryNumber: 0,
  MaterialAcceptanceItemModel: sample.MaterialModel,
  UnitName: '',
})
