import { COLUMN, type FillRow } from './records'

/** What somebody says of a unit, the same from a draft, a form and the server. */
function saidOf({ InfoGetFillModel: model, InfoGetFillDetailsList: answers }: FillRow): string {
  if (model.IsDeleted) return ''
  if (!model.IsFill) return model.Explanation
  return JSON.stringify(
    answers.map(({ ColumnProperties, ColumnValue, photoList }) =>
      String((ColumnProperties === COLUMN.FILE ? photoList[0]?.FileUrl : ColumnValue) ?? ''),
    ),
  )
}

/** An attempt to submit may arrive without an answer: what the server then has is no news. */
export function noteAttempt(rows: readonly FillRow[]): void {
  for (const row of rows) row.known = [...(row.known ?? []), saidOf(row)]
}

/** The ids under which the server knows the answers by now. */
const withIdsOf = (stored: FillRow, row: FillRow): FillRow => ({
  ...row,
  InfoGetFillModel: { ...row.InfoGetFillModel, InfoGetFillID: stored.InfoGetFillModel.InfoGetFillID },
  InfoGetFillDetailsList: row.InfoGetFillDetailsList.map((column, index) => ({
    ...column,
    ID: stored.InfoGetFillDetailsList[index]?.ID,
  })),
})

/**
 * The same person may have submitted and recalled his answers on another phone since he began here. They are newer than
 * those that he hasn't touched on this one; where he has, `prefersOwn` asks him once. Both lists have the same units.
 */
export async function besideNewer(
  own: readonly FillRow[],
  stored: readonly FillRow[],
  prefersOwn: () => Promise<boolean>,
): Promise<FillRow[]> {
  let choice: boolean | undefined
  const joined: FillRow[] = []
  for (const [index, row] of own.entries()) {
    const present = stored[index]!
    const [mine, theirs] = [saidOf(row), saidOf(present)]
    // Older drafts don't tell what they began with.
    const isNews = mine !== theirs && row.known !== undefined && !row.known.includes(theirs)
    const isOwn = !isNews || (mine !== row.known![0] && (choice ??= await prefersOwn()))
    joined.push({ ...(isNews && isOwn ? withIdsOf(present, row) : isOwn ? row : present), known: [theirs] })
  }
  return joined
}
