import type { MaterialAcceptanceItem } from '@/services/materialAcceptance'
import type { ListedSealing } from '@/services/materialSealing'

/** A line from the page that edits it. `index` is its position in the list; a new line has none. */
export type EditedMaterialLine = MaterialAcceptanceItem & { index?: number }

export function insertOrReplaceMaterialLine(lines: MaterialAcceptanceItem[], { index, ...line }: EditedMaterialLine) {
  // Keeps the order of the fields: otherwise the form would take an unchanged line for a changed one.
  if (typeof index === 'number') lines[index] = { ...lines[index], ...line }
  else lines.push({ ...line, IsDeleted: false })
}

/** Marks a stored line as deleted, so that the server deletes it, too. Removes a line that was never saved. */
export function removeMaterialLine(lines: MaterialAcceptanceItem[], index: number) {
  if (lines[index]?.MaterialAcceptanceItemID) lines[index].IsDeleted = true
  else lines.splice(index, 1)
}

/**
 * Returns the form's lines, followed by the lines that only `stored` has, marked as deleted: the server keeps all lines
 * that a request lacks. An attempt without a response may have stored lines that the user has removed since.
 */
export function materialLinesToSend(
  lines: readonly MaterialAcceptanceItem[],
  stored: readonly MaterialAcceptanceItem[],
): MaterialAcceptanceItem[] {
  const ids = new Set(lines.map(({ MaterialAcceptanceItemID }) => MaterialAcceptanceItemID))
  const removed = stored.filter(({ MaterialAcceptanceItemID }) => !ids.has(MaterialAcceptanceItemID))
  return [...lines, ...removed.map((line) => ({ ...line, IsDeleted: true }))]
}

const content = ['MaterialName', 'BrandName', 'MaterialAcceptanceItemModel', 'Spec', 'UnitName'] as const

/**
 * Returns the key by which a line is recognised when the versions of two users are merged: its id if `savedIds` has it.
 * Lines added later have no common id, so their key is made of their texts.
 */
export const materialLineMergeKey = (line: Partial<MaterialAcceptanceItem>, savedIds: ReadonlySet<unknown>): unknown =>
  savedIds.has(line.MaterialAcceptanceItemID)
    ? line.MaterialAcceptanceItemID
    : content.map((field) => line[field] ?? '').join('\n')

/** Turns a sealed sample into a line. Leaves the quantity and its unit for the user to enter. */
export const createMaterialLineFromSample = (sample: ListedSealing): MaterialAcceptanceItem => ({
  ...sample,
  IsDeleted: false,
  EntryNumber: 0,
  MaterialAcceptanceItemModel: sample.MaterialModel,
  UnitName: '',
})
