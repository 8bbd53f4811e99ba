import { nextTask } from '@shell/tasks'

const ROWS = 500

/** Goes through a list of any length without holding up the pages. Answers what was made of all slices. */
export async function inSlices<Row, Result>(
  rows: readonly Row[],
  work: (slice: Row[]) => readonly Result[] | Promise<readonly Result[]>,
): Promise<Result[]> {
  const results: (readonly Result[])[] = []
  for (let start = 0; start < rows.length; start += ROWS) {
    if (start) await nextTask()
    results.push(await work(rows.slice(start, start + ROWS)))
  }
  return results.flat()
}
