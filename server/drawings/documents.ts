/*
 * Generates sample documents from nothing but their address: the title and the type are read back
 * out of the key, and the type picks the writer. The PDF and the picture share one page drawing,
 * while the Word and text files carry the same title and clauses as plain text. Nothing is stored
 * here, so a repeated request generates the document again.
 */
import { createCanvas, PDFDocument, type SKRSContext2D } from '@napi-rs/canvas'
import { createZipArchive } from './zip'

/** Sample documents are generated when they are first requested. Their address contains the title. */
const folder = 'UploadFiles/documents/'

export const sampleDocumentAddress = (title: string, type: string) => `${folder}${title}.${type}`

const page = { width: 595, height: 842 }
const clauses = [
  '一、适用范围：本文件适用于集团所有在建项目。',
  '二、职责：项目部负责执行，监理单位负责旁站与复核。',
  '三、要求：隐蔽工程未经验收不得进入下一道工序。',
  '四、记录：验收照片与数据当日上传，缺一不可。',
]

/** Fonts with Chinese characters on different systems. "sans-serif" alone has none on some of them. */
const family = '"Noto Sans CJK SC", "PingFang SC", "Microsoft YaHei", "Noto Serif CJK SC", sans-serif'

function drawPage(context: SKRSContext2D, title: string): void {
  context.fillStyle = '#ffffff'
  context.fillRect(0, 0, page.width, page.height)
  context.fillStyle = '#303030'
  context.font = `bold 24px ${family}`
  // The last argument is the greatest width, 595 - 100 = 495: a longer title is squeezed instead
  // of running off the page.
  context.fillText(title, 50, 90, page.width - 100)
  context.font = `15px ${family}`
  // The four clauses get their baselines at 150, 184, 218 and 252.
  clauses.forEach((clause, index) => context.fillText(clause, 50, 150 + index * 34))
}

function pdf(title: string): Buffer {
  const document = new PDFDocument({ title })
  for (const part of [title, `${title}（附录）`]) {
    drawPage(document.beginPage(page.width, page.height) as unknown as SKRSContext2D, part)
    document.endPage()
  }
  return document.close()
}

function picture(title: string): Buffer {
  const canvas = createCanvas(page.width, page.height)
  drawPage(canvas.getContext('2d'), title)
  return canvas.encodeSync('jpeg', 85)
}

const office = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml'
const schemas = 'http://schemas.openxmlformats.org'

function docx(title: string): Buffer {
  // The texts enter the XML unescaped. That holds because `createSampleDocument` accepts no title
  // with "<" or "&", so a new clause must not contain them either.
  const paragraphs = [title, ...clauses].map((text) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join('')
  return createZipArchive({
    '[Content_Types].xml':
      `<Types xmlns="${schemas}/package/2006/content-types">` +
      '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
      `<Override PartName="/word/document.xml" ContentType="${office}"/></Types>`,
    '_rels/.rels':
      `<Relationships xmlns="${schemas}/package/2006/relationships"><Relationship Id="r1" ` +
      `Type="${schemas}/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/>` +
      '</Relationships>',
    'word/document.xml':
      `<w:document xmlns:w="${schemas}/wordprocessingml/2006/main">` + `<w:body>${paragraphs}</w:body></w:document>`,
  })
}

const writers: Record<string, (title: string) => Buffer | Promise<Buffer>> = {
  pdf,
  jpg: picture,
  docx,
  txt: (title) => Buffer.from([title, ...clauses].join('\n')),
}

/** Generates the sample document with the address `key`; null for all other addresses. */
export async function createSampleDocument(key: string): Promise<Buffer | null> {
  if (!key.startsWith(folder)) return null
  // The last dot separates the type: "a.b.pdf" has the title "a.b". Without a match both parts
  // stay undefined, and the answer is null, as it is for a type without a writer, such as "png".
  const [, title, type] = /^([^/<&]+)\.(\w+)$/.exec(key.slice(folder.length)) ?? []
  return title && type ? ((await writers[type]?.(title)) ?? null) : null
}
