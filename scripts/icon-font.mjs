import { createReadStream } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import svg2ttf from 'svg2ttf'
import SVGIcons2SVGFontStream from 'svgicons2svgfont'

const moduleId = 'virtual:icon-font.css'
const path = (relative) => fileURLToPath(new URL(relative, import.meta.url))
const tablePath = path('../src/style/icons.json')
const sourcePath = (source) => path(`../node_modules/@mdi/svg/svg/${source}.svg`)

/** @param {{ name: string, code: string, source: string }[]} icons */
async function fontOf(icons) {
  const stream = new SVGIcons2SVGFontStream({
    fontName: 'iconfont',
    fontHeight: 960,
    descent: 120,
    normalize: true,
    log: () => undefined,
  })
  const chunks = []
  stream.on('data', (chunk) => chunks.push(chunk))
  const finished = new Promise((resolve, reject) => stream.on('end', resolve).on('error', reject))
  for (const { name, code, source } of icons) {
    const glyph = createReadStream(sourcePath(source)).on('error', (error) => stream.destroy(error))
    glyph.metadata = { name, unicode: [String.fromCodePoint(parseInt(code, 16))] }
    stream.write(glyph)
  }
  stream.end()
  await finished
  // A fixed time stamp, as each build would otherwise give a different file.
  return Buffer.from(svg2ttf(Buffer.concat(chunks.map(Buffer.from)).toString(), { ts: 0 }).buffer)
}

async function styleSheet() {
  const icons = JSON.parse(await readFile(tablePath, 'utf8'))
  const font = await fontOf(icons)
  // Contains the font itself, so that icons are there at the first paint. A separate file would arrive a moment later.
  return `@font-face {
  font-family: iconfont;
  src: url(data:font/ttf;base64,${font.toString('base64')}) format('truetype');
}
.iconfont {
  font: normal 1em/1 iconfont;
  display: inline-block;
  -webkit-font-smoothing: antialiased;
}
${icons.map(({ name, code }) => `.${name}::before { content: '\\${code}'; }`).join('\n')}
`
}

/**
 * Makes the font "iconfont" and its classes from src/style/icons.json. `import 'virtual:icon-font.css'` loads both.
 * @returns {import('vite').Plugin}
 */
export function iconFontPlugin() {
  return {
    name: 'icon-font',
    resolveId: (id) => (id === moduleId ? `\0${moduleId}` : undefined),
    async load(id) {
      if (id !== `\0${moduleId}`) return undefined
      this.addWatchFile(tablePath)
      return await styleSheet()
    },
  }
}
