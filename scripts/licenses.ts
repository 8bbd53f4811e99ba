import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { normalizePath, type Plugin } from 'vite'
import { chunksInBundle } from './service-worker.ts'

const PACKAGES = '/node_modules/'
/** Licenses of libraries that packages contain in their own files, so that the build can't find them. */
const PARTS = new URL('./licenses-of-parts.txt', import.meta.url)

/** The license files in a folder of a package and in those above it: fonts and decoders may have their own. */
function licensesFor(folder: string): string[] {
  if (/\/node_modules(\/@[^/]+)?$/.test(folder)) return []
  const names = readdirSync(folder).filter((name) => /^(licen[cs]e|copying|notice(\.|$))/i.test(name))
  return [...names.map((name) => join(folder, name)), ...licensesFor(dirname(folder))]
}

/**
 * Writes licenses.txt, with the licenses of all packages that the build contains. Workers are built separately: this
 * plugin must also be one of theirs.
 */
export function licensesPlugin(): Plugin {
  // The icon font is made from this package, but doesn't import it.
  const files = new Set([fileURLToPath(new URL('../node_modules/@mdi/svg/LICENSE', import.meta.url))])
  return {
    name: 'licenses',
    generateBundle(_options, bundle) {
      const modules = chunksInBundle(bundle).flatMap(({ moduleIds }) => moduleIds)
      const folders = new Set(modules.filter((id) => id.includes(PACKAGES) && !id.startsWith('\0')).map(dirname))
      for (const file of [...folders].flatMap(licensesFor)) files.add(file)
    },
    /** Writes the file only now, so that it isn't among those that the service worker stores on each phone. */
    writeBundle({ dir = '' }) {
      const texts = Array.from(files, normalizePath)
        .sort()
        .map((file) => `=== ${file.split(PACKAGES).at(-1)}\n\n${readFileSync(file, 'utf8').trim()}\n`)
      writeFileSync(join(dir, 'licenses.txt'), [...texts, readFileSync(PARTS, 'utf8')].join('\n\n'))
    },
  }
}
