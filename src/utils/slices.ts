import { waitForNextTask } from '@shell/tasks'

const ROWS = 500

/** Works through a long list in slices, between which other pages can run. Returns the results of all slices. */
export async function processRowsInSlices<Row, Result>(
  rows: readonly Row[],
  work: (slice: Row[]) => readonly Result[] | Promise<readonly Result[]>,
): Promise<Result[]> {
  const results: (readonly Result[])[] = []
  for (let start = 0; start < rows.length; start += ROWS) {
    if (start) await waitForNextTask()
    results.push(await work(rows.slice(start, start + ROWS)))
  }
  return results.flat()
}
