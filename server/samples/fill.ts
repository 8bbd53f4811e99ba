import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { addSampleCompany } from '../company/company'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { DAY } from '../times'
import { loadDocumentKinds } from '../work/workflow/kinds'

/** Each module of this folder adds the sample records of one business area. */
interface SampleModule {
  fill(store: Store): void
  /** Adds thousands of records, to measure the speed of the application. */
  fillMany?(store: Store): void
}

interface Filling {
  name: string
}

const fillings = defineTable<Filling>('filling', 'name', 'server')
const folder = import.meta.dirname
/**
 * In ms. The first sample records are stored as if they had changed this long ago. Otherwise phones would download them
 * twice.
 */
export const LONG_AGO = 30 * DAY

/** This module runs first: the records of all areas refer to its entries. */
const basis = 'dictionaries.ts'

/**
 * Adds the sample records that the store has never had: first the company and its dictionaries, then those of each
 * module in this folder, in the order of their names. So a data folder of an older version gets the records of new
 * areas. `many` names the modules whose `fillMany` runs, too.
 */
export async function fillSamples(store: Store, many: readonly string[] = []): Promise<void> {
  await loadDocumentKinds()
  const isNew = !store.table(fillings).all().length
  const time = isNew ? Date.now() - LONG_AGO : Date.now()
  fillOnce(store, 'company', addSampleCompany, time)
  const files = readdirSync(folder)
    .filter((file) => /^\w+\.ts$/.test(file) && !['fill.ts', basis].includes(file))
    .sort()
  const modules = await Promise.all(
    [basis, ...files].map(async (file) => ({
      file,
      ...((await import(/* @vite-ignore */ pathToFileURL(join(folder, file)).href)) as SampleModule),
    })),
  )
  for (const { file, fill, fillMany } of modules) {
    fillOnce(store, file, fill, time)
    if (fillMany && many.includes(file.slice(0, -3))) fillOnce(store, `many ${file}`, fillMany, time)
  }
}

function fillOnce(store: Store, name: string, fill: SampleModule['fill'], time: number): void {
  if (store.table(fillings).get(name)) return
  store.changeAt(time, () => {
    fill(store)
    store.table(fillings).put({ name })
  })
}
