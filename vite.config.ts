import { existsSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin } from 'vite'
import { iconFont } from './scripts/icon-font.mjs'
import { chunksOf, serviceWorker, withImports } from './scripts/service-worker.ts'
import { alias } from './vitest.config.ts'

const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url))

const dialogs = readdirSync(path('./UILiber')).filter((name) => name.endsWith('.html'))

const vantStyles = readdirSync(path('./node_modules/vant/es'))
  .filter((name) => existsSync(path(`./node_modules/vant/es/${name}/style/index.mjs`)))
  .map((name) => `vant/es/${name}/style/index`)

const server = `http://localhost:${process.env.SERVER_PORT ?? 8081}`

const policy = "script-src 'self' 'wasm-unsafe-eval'; worker-src 'self' blob:; object-src 'none'; base-uri 'none'"

/**
 * A text that got into a page as markup runs nothing there: neither scripts of another host nor the handlers of its
 * elements. Only the phone's own page holds others. While somebody develops, Vite needs more.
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

/** The script that runs the libraries before the application stands in for its entry. */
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
 * The first page of a start fetches the code of the web views that it is about to open. Each of them would compile it anew:
 * a browser gives out the compiled code that it has kept only with a script that it already holds in memory.
 */
const codeAhead: Plugin = {
  name: 'code-ahead',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (html, { path: page, bundle = {} }) => {
      if (page !== '/launcher.html') return []
      const chunks = chunksOf(bundle)
      const views = chunks.filter(({ facadeModuleId }) => facadeModuleId === path('./application/index.html'))
      return [...withImports(views, chunks)]
        .filter(({ fileName }) => !html.includes(fileName))
        .map(({ fileName }) => ({
          tag: 'link',
          attrs: { rel: 'preload', as: 'script', crossorigin: true, href: `/${fileName}` },
          injectTo: 'head',
        }))
    },
  },
}

/** How long each plugin took is of no use to whoever starts the application. */
const checks = { bundlerTimings: false }

const dialogPages = dialogs.map((name) => `UILiber/${name}`)

interface Graph {
  getModuleInfo(id: string): { importedIds: string[] } | null
}

/** All that these pages load. */
function modulesOf(pages: string[], graph: Graph): Set<string> {
  const modules = new Set(pages.map(path))
  for (const known of modules) graph.getModuleInfo(known)?.importedIds.forEach((id) => modules.add(id))
  return modules
}

/** Names the group for all that these pages load. */
function loadedBy(pages: string[], group: string) {
  let modules: Set<string> | undefined
  return (id: string, graph: Graph) => ((modules ??= modulesOf(pages, graph)).has(id) ? group : null)
}

/** What the phone's own page or a small one has in common with the application. */
const sharedShell = ['awake', 'client', 'tasks'].map((name) => path(`./shell/${name}.ts`))

/**
 * A small page loads the whole file in which a module of its own lies, so what it has in common with the application
 * stands apart. Its own modules act as soon as they are loaded, and stay where they are.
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

/** The tabs and the login, besides what every page runs on. */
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
 * Of the application's own code all that these pages load, unless an earlier group has it. The entry stays apart: as the
 * one script that loads the others it runs in one go with them, and no call from outside can come in between.
 */
const codeOf = (pages: string[], group: string) => ({
  name: loadedBy(pages, group),
  test: (id: string) => id.startsWith(path('./src/')) && id !== path('./src/app/main.ts'),
})

const isShared = (id: string) => id.startsWith(path('./src/')) && !id.startsWith(path('./src/view/'))

const isPageStyle = (id: string) => id.endsWith('.css') && id.startsWith(path('./src/'))

export default defineConfig({
  plugins: [
    vue(),
    Components({ dts: false, dirs: [], resolvers: [VantResolver()] }),
    iconFont(),
    contentPolicy,
    librariesFirst,
    codeAhead,
    serviceWorker(),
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
  worker: { format: 'es', rolldownOptions: { checks } },
  optimizeDeps: {
    exclude: ['@sqlite.org/sqlite-wasm'],
    // Found one by one, each new one would reload the page that somebody is working on.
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
        codeSplitting: {
          groups: [
            { ...sharedBy(['index.html'], 'phone'), priority: 5 },
            { ...sharedBy(['launcher.html', ...dialogPages], 'dialogs'), priority: 4 },
            { name: 'framework', test: /node_modules[\\/](vue|@vue|vue-router|axios)[\\/]/, priority: 3 },
            { name: 'ui-kit', test: /node_modules[\\/](vant|@vant)[\\/]/, priority: 2 },
            // Pages only look their styles up: loaded with the idle view, none of them waits for its own.
            { name: 'styles', test: (id) => isPageStyle(id), priority: 2 },
            // The phone's own page needs them, and nothing else of the application.
            { name: 'icons', test: /icon-font/, priority: 6 },
            { ...codeOf(first, 'start'), priority: 1 },
            // The idle view loads these two ahead, one after the other. A phone would need longer for the small ones of
            // each page, and longer in one go for both.
            { ...codeOf(pages, 'components'), test: isShared, priority: 1 },
            { ...codeOf(pages, 'pages'), priority: 0 },
          ],
        },
      },
    },
  },
})
