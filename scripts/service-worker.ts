import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, type Plugin, type Rolldown } from 'vite'

const source = fileURLToPath(new URL('../shell/serviceWorker/worker.ts', import.meta.url))
const publicFolder = fileURLToPath(new URL('../public', import.meta.url))

/** The settings are the installation's own and stay out of the package. */
function publicFiles(): string[] {
  return readdirSync(publicFolder, { recursive: true, encoding: 'utf8' }).filter(
    (name) => /\.\w+$/.test(name) && name !== 'settings.json',
  )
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

export const chunksOf = (bundle: Rolldown.OutputBundle) => Object.values(bundle).filter((file) => file.type === 'chunk')

/** These, and the chunks that come with them. */
export function withImports(first: Rolldown.OutputChunk[], chunks: Rolldown.OutputChunk[]): Set<Rolldown.OutputChunk> {
  const loaded = new Set(first)
  for (const { imports } of loaded) for (const each of chunks) if (imports.includes(each.fileName)) loaded.add(each)
  return loaded
}

/** Scripts that no document begins with, and what comes with these alone. */
function loadedLater(bundle: Rolldown.OutputBundle): Set<string> {
  const chunks = chunksOf(bundle)
  const entries = chunks.filter(({ isEntry }) => isEntry)
  const atOnce = withImports(entries, chunks)
  const later = new Set(chunks.filter((each) => !atOnce.has(each)).flatMap(partsOf))
  for (const part of [...atOnce].flatMap(partsOf)) later.delete(part)
  return later
}

/** The package that a build's service worker keeps on the phone; in development it only serves the phone's files. */
export function serviceWorker(): Plugin {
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
      // A build that differs in one of these alone would write over the package of the running one.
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
    /** The last steps of a build still change its scripts, so their hashes are those of the written files. */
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
