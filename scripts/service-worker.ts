import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, normalizePath, type Plugin, type Rolldown } from 'vite'

const source = fileURLToPath(new URL('../shell/serviceWorker/worker.ts', import.meta.url))
const publicFolder = fileURLToPath(new URL('../public', import.meta.url))

/** Files of public/ that belong to the build: all but the settings, which each installation changes. */
function publicFiles(): string[] {
  return readdirSync(publicFolder, { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.\w+$/.test(name) && name !== 'settings.json')
    .map(normalizePath)
}

interface Package {
  start: string[]
  rest: string[]
  version: string
}

async function workerScript({ start, rest, version }: Package): Promise<string> {
  const {
    output: [{ code }],
  } = (await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      write: false,
      minify: false,
      modulePreload: false,
      rolldownOptions: { input: source, output: { format: 'iife' } },
    },
  })) as Rolldown.RolldownOutput
  const values = { START: start, REST: rest, VERSION: version }
  const declared = Object.entries(values).map(([name, value]) => `const ${name} = ${JSON.stringify(value)};\n`)
  return declared.join('') + code
}

const partsOf = ({ fileName, viteMetadata }: Rolldown.OutputChunk) => [
  fileName,
  ...(viteMetadata?.importedCss ?? []),
  ...(viteMetadata?.importedAssets ?? []),
]

export const chunksInBundle = (bundle: Rolldown.OutputBundle) =>
  Object.values(bundle).filter((file) => file.type === 'chunk')

/** The given chunks, and all chunks that they import, also indirectly. */
export function chunksWithImports(
  first: Rolldown.OutputChunk[],
  chunks: Rolldown.OutputChunk[],
): Set<Rolldown.OutputChunk> {
  const loaded = new Set(first)
  for (const { imports } of loaded) for (const each of chunks) if (imports.includes(each.fileName)) loaded.add(each)
  return loaded
}

/** Files that no HTML page loads at the start: scripts that are imported on demand, and their styles and pictures. */
function loadedLater(bundle: Rolldown.OutputBundle): Set<string> {
  const chunks = chunksInBundle(bundle)
  const entries = chunks.filter(({ isEntry }) => isEntry)
  const atOnce = chunksWithImports(entries, chunks)
  const later = new Set(chunks.filter((each) => !atOnce.has(each)).flatMap(partsOf))
  for (const part of [...atOnce].flatMap(partsOf)) later.delete(part)
  return later
}

/** Builds the service worker, with the list of files that it stores on the phone. In development the list is empty. */
export function serviceWorkerPlugin(): Plugin {
  return {
    name: 'service-worker',
    enforce: 'post',
    configureServer(server) {
      server.middlewares.use('/sw.js', (_request, response) => {
        void workerScript({ start: [], rest: [], version: 'dev' }).then((script) => {
          response.setHeader('content-type', 'text/javascript')
          response.end(`const HASHES = {};\n${script}`)
        })
      })
    },
    async generateBundle(_options, bundle) {
      const hash = createHash('sha256')
      for (const [name, file] of Object.entries(bundle))
        hash.update(name).update(file.type === 'chunk' ? file.code : file.source)
      // Files of public/ count for the version, too: a build in which only they differ would overwrite the running
      // build's cache.
      for (const name of publicFiles()) hash.update(name).update(readFileSync(join(publicFolder, name)))
      const later = loadedLater(bundle)
      const files = [...Object.keys(bundle), ...publicFiles()].sort()
      const isStart = (name: string) => !later.has(name) && !/\.(png|jpg|json)$/.test(name)
      this.emitFile({
        type: 'asset',
        fileName: 'sw.js',
        source: await workerScript({
          start: files.filter(isStart).map((name) => `/${name}`),
          rest: files.filter((name) => !isStart(name)).map((name) => `/${name}`),
          version: hash.digest('hex').slice(0, 12),
        }),
      })
    },
    /** Calculates the hashes from the written files, as the last steps of a build still change its scripts. */
    async writeBundle({ dir = '' }, bundle) {
      const names = [...Object.keys(bundle).filter((name) => name !== 'sw.js'), ...publicFiles()]
      const hashes = Object.fromEntries(
        await Promise.all(
          names.map(
            async (name) =>
              [
                `/${name}`,
                createHash('sha256')
                  .update(await readFile(join(dir, name)))
                  .digest('base64'),
              ] as const,
          ),
        ),
      )
      const worker = join(dir, 'sw.js')
      await writeFile(worker, `const HASHES = ${JSON.stringify(hashes)};\n${await readFile(worker, 'utf8')}`)
    },
  }
}
