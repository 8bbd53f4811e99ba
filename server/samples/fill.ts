import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { fillCompany } from '../company/company'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { loadDocumentKinds } from '../work/workflow/kinds'

/** A module of this folder puts the sample records of one business area into a new store. */
interface SampleModule {
  fill(store: Store): void
  /** Adds thousands, for measurements. */
  fillMany?(store: Store): void
}

interface Filling {
  name: string
}

const fillings = defineTable<Filling>('filling', 'name', 'server')
const folder = import.meta.dirname
/** A new company didn't come into being a moment ago, so phones don't ask for all of it twice. */
export const LONG_AGO = 30 * 24 * 60 * 60 * 1000

/** What the records of all areas refer to. */
const basis = 'dictionaries.ts'

/**
 * Puts in what the store hasn't had yet: first the company and its dictionaries, then each module of this folder in the
 * order of names. A data folder from before an area was built gets that area's records too. `many` names the modules
 * that add their thousands.
 */
export async function fillSamples(store: Store, many: readonly string[] = []): Promise<void> {
  await loadDocumentKinds()
  const isNew = !store.table(fillings).all().length
  const time = isNew ? Date.now() - LONG_AGO : Date.now()
  fillOnce(store, 'company', fillCompany, time)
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
