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

/** How much comes, and in which unit, is for the user to add. */
export const lineOfSample = (sample: ListedSealing): MaterialAcceptanceItem =>
  ({ ...sample, IsDeleted: false, EntryNumber: 0, MaterialAcceptanceItemModel: sample.MaterialModel, UnitName: '' })
