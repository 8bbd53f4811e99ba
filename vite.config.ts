import { existsSync, readdirSync } from 'node:fs'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin } from 'vite'
import { iconFontPlugin } from './scripts/icon-font.mjs'
import { licensesPlugin } from './scripts/licenses.ts'
import { alias, path } from './scripts/paths.ts'
import { chunksInBundle, serviceWorkerPlugin, chunksWithImports } from './scripts/service-worker.ts'

const dialogs = readdirSync(path('./UILiber')).filter((name) => name.endsWith('.html'))

const vantStyles = readdirSync(path('./node_modules/vant/es'))
  .filter((name) => existsSync(path(`./node_modules/vant/es/${name}/style/index.mjs`)))
  .map((name) => `vant/es/${name}/style/index`)

/** Not "localhost": Windows would first try its IPv6 address, where the server doesn't listen. */
const server = `http://127.0.0.1:${process.env.SERVER_PORT ?? 8081}`

const policy = "script-src 'self' 'wasm-unsafe-eval'; worker-src 'self' blob:; object-src 'none'; base-uri 'none'"

/**
 * Keeps markup in a record's text from running scripts or event handlers. Only the phone's own page may contain frames.
 * Development needs more than this allows.
 */
const contentPolicy: Plugin = {
  name: 'content-policy',
  apply: 'build',
  transformIndexHtml: (_html, { path }) => [
    {
      tag: 'meta',
      attrs: {
        'http-equiv': 'Content-Security-Policy',
        content: path === '/index.html' ? policy : `${policy}; frame-src 'none'`,
      },
      injectTo: 'head-prepend',
    },
  ],
}

/** Replaces the application's entry script by begin.js, which runs the libraries before it. */
const librariesFirst: Plugin = {
  name: 'libraries-first',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (html, { path }) =>
      path === '/application/index.html'
        ? html
            .replace(/(<script type="module" crossorigin) src="/, '$1 src="/application/begin.js" data-entry="')
            .replace(
              /(<link rel="modulepreload") (crossorigin href="[^"]*\/(?:framework|ui-kit)-)/g,
              '$1 data-library $2',
            )
        : html,
  },
}

/**
 * Makes the launcher load the scripts of the web views that it is about to open. Browsers reuse compiled code only
 * while the script is in memory; otherwise each view would compile its scripts anew.
 */
const codeAhead: Plugin = {
  name: 'code-ahead',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (html, { path: page, bundle = {} }) => {
      if (page !== '/launcher.html') return []
      const chunks = chunksInBundle(bundle)
      const views = chunks.filter(({ facadeModuleId }) => facadeModuleId === path('./application/index.html'))
      return [...chunksWithImports(views, chunks)]
        .filter(({ fileName }) => !html.includes(fileName))
        .map(({ fileName }) => ({
          tag: 'link',
          attrs: { rel: 'preload', as: 'script', crossorigin: true, href: `/${fileName}` },
          injectTo: 'head',
        }))
    },
  },
}

/** Doesn't print how long each plugin took. */
const checks = { bundlerTimings: false }

const dialogPages = dialogs.map((name) => `UILiber/${name}`)

interface Graph {
  getModuleInfo(id: string): { importedIds: string[] } | null
}

/** All modules that these pages import, also indirectly. */
function modulesOf(pages: string[], graph: Graph): Set<string> {
  const modules = new Set(pages.map(path))
  for (const known of modules) graph.getModuleInfo(known)?.importedIds.forEach((id) => modules.add(id))
  return modules
}

/** Returns a function that puts all modules of these pages into the group. */
function loadedBy(pages: string[], group: string) {
  let modules: Set<string> | undefined
  return (id: string, graph: Graph) => ((modules ??= modulesOf(pages, graph)).has(id) ? group : null)
}

/** Modules of shell/ that small pages or the phone's own page share with the application. */
const sharedShell = ['awake', 'client', 'tasks'].map((name) => path(`./shell/${name}.ts`))

/**
 * Puts the modules that these small pages share with the application into a file of their own: the pages would
 * otherwise load files full of other code. Modules that belong to one page stay out, as they act when they are loaded.
 */
const sharedBy = (pages: string[], group: string) => ({
  name: loadedBy(pages, group),
  test: (id: string) =>
    !id.endsWith('.css') && (/^\0?vite\//.test(id) || sharedShell.includes(id) || id.startsWith(path('./src/'))),
  minShareCount: 2,
})

const pages = readdirSync(path('./src/view'), { recursive: true, encoding: 'utf8' })
  .filter((name) => name.endsWith('.vue'))
  .map((name) => `src/view/${name}`)

/** The pages that a start shows first: the tabs and the login. */
const first = [
  'application/index.html',
  'src/view/index.vue',
  'src/view/needHandle.vue',
  'src/view/report.vue',
  'src/view/personalCenter.vue',
  'src/view/home/selectMoreProject.vue',
  'src/view/login/login.vue',
]

/**
 * Puts the application's code that these pages load into one group, unless a group of higher priority has it. The entry
 * stays separate: it loads all others and runs in one task with them, so that no call from outside comes in between.
 */
const codeOf = (pages: string[], group: string) => ({
  name: loadedBy(pages, group),
  test: (id: string) => id.startsWith(path('./src/')) && id !== path('./src/app/main.ts'),
})

const isShared = (id: string) => id.startsWith(path('./src/')) && !id.startsWith(path('./src/view/'))

const licenses = licensesPlugin()

const isPageStyle = (id: string) => id.endsWith('.css') && id.startsWith(path('./src/'))

export default defineConfig({
  root: path('.'),
  plugins: [
    vue(),
    Components({ dts: false, dirs: [], resolvers: [VantResolver()] }),
    iconFontPlugin(),
    contentPolicy,
    librariesFirst,
    codeAhead,
    licenses,
    serviceWorkerPlugin(),
  ],
  resolve: { alias },
  server: {
    proxy: Object.fromEntries(
      ['/MORV.', '/Morv.', '/appDownload', '/_test', '/settings.json'].map((prefix) => [
        prefix,
        { target: server, changeOrigin: false },
      ]),
    ),
  },
  worker: { format: 'es', plugins: () => [licenses], rolldownOptions: { checks } },
  optimizeDeps: {
    exclude: ['@sqlite.org/sqlite-wasm'],
    // Prepares these packages at the start: Vite would otherwise reload the page whenever it finds another one.
    include: ['vant/es', ...vantStyles],
  },
  build: {
    target: 'es2022',
    reportCompressedSize: false,
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      checks,
      input: ['index.html', 'launcher.html', 'application/index.html', ...dialogPages],
      output: {
        // Many web servers don't serve ".mjs" as a script, and browsers then refuse it.
        assetFileNames: ({ names: [name = ''] }) =>
          `assets/[name]-[hash]${name.endsWith('.mjs') ? '.js' : '[extname]'}`,
        codeSplitting: {
          groups: [
            { ...sharedBy(['index.html'], 'phone'), priority: 5 },
            { ...sharedBy(['launcher.html', ...dialogPages], 'dialogs'), priority: 4 },
            { name: 'framework', test: /node_modules[\\/](vue|@vue|vue-router|axios)[\\/]/, priority: 3 },
            { name: 'ui-kit', test: /node_modules[\\/](vant|@vant)[\\/]/, priority: 2 },
            // One file for all styles, loaded with the idle view, so that no page waits for its own.
            { name: 'styles', test: (id) => isPageStyle(id), priority: 2 },
            // Separate, as the phone's own page needs the icons, but no other code of the application.
            { name: 'icons', test: /icon-font/, priority: 6 },
            { ...codeOf(first, 'start'), priority: 1 },
            // The idle view loads these two files in advance, one after the other. A small file for each page would
            // take longer in all, and one file for both would block the phone for longer.
            { ...codeOf(pages, 'components'), test: isShared, priority: 1 },
            { ...codeOf(pages, 'pages'), priority: 0 },
          ],
        },
      },
    },
  },
})
