import { buffer } from 'node:stream/consumers'
import { inflateRawSync } from 'node:zlib'
import { convertToHtml } from 'mammoth'
import readExcelFile from 'read-excel-file/node'

/**
 * This program converts an office document from stdin to HTML on stdout. It runs as a process of its own, so that a
 * document that takes too much memory or time doesn't stop the server.
 */

const MAX_UNPACKED_BYTES = 200_000_000

/**
 * Throws if the document unpacks to too much data. Unpacks each part to find out: the sizes named in the archive may be
 * wrong.
 */
function checkSize(file) {
  const end = file.lastIndexOf('PK\x05\x06', undefined, 'latin1')
  let entry = file.readUInt32LE(end + 16)
  let left = MAX_UNPACKED_BYTES
  for (let count = file.readUInt16LE(end + 10); count > 0; count--) {
    const [packed, name, extra, comment] = [
      file.readUInt32LE(entry + 20),
      ...[28, 30, 32].map((at) => file.readUInt16LE(entry + at)),
    ]
    const part = file.readUInt32LE(entry + 42)
    const start = part + 30 + file.readUInt16LE(part + 26) + file.readUInt16LE(part + 28)
    const isPacked = file.readUInt16LE(entry + 10) !== 0
    left -= isPacked ? inflateRawSync(file.subarray(start, start + packed), { maxOutputLength: left }).length : packed
    if (left <= 0) throw new RangeError('The document is too large')
    entry += 46 + name + extra + comment
  }
}

const escape = (text) => String(text ?? '').replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`)

async function table(content) {
  const sheets = await readExcelFile(content)
  return sheets
    .map(({ sheet, data }) => {
      const rows = data.map((row) => `<tr>${row.map((cell) => `<td>${escape(cell)}</td>`).join('')}</tr>`)
      return `<h2>${escape(sheet)}</h2><table>${rows.join('')}</table>`
    })
    .join('')
}

const content = await buffer(process.stdin)
checkSize(content)
process.stdout.write(
  process.argv[2] === 'xlsx' ? await table(content) : (await convertToHtml({ buffer: content })).value,
)
