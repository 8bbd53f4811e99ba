// @vitest-environment node
import type { IncomingMessage } from 'node:http'
import { Readable } from 'node:stream'
import { crc32, deflateSync } from 'node:zlib'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createZipArchive } from '../drawings/zip'
import { type SampleServer, sampleAccounts, samplePassword, startServer } from '../start'
import { readBody } from './body'

let server: SampleServer
beforeAll(async () => {
  // Port 0 makes the system pick a free port, so the address has to come from `server.url`.
  server = await startServer({ port: 0, test: true })
})
afterAll(() => server.close())

const { mobile } = sampleAccounts[0]!

async function post(action: string, fields: object) {
  const answer = await fetch(`${server.url}/${action}`, { method: 'POST', body: JSON.stringify(fields) })
  return (await answer.json()) as { State: number; Msg: string }
}
/**
 * After a successful sign-in, `Msg` holds the token. `ClientID` tells phones apart, which matters
 * for the lockout below.
 */
const signIn = (Password: string, ClientID: string) =>
  post('MORV.Api.Login/Account/VENAPPLogin', { PostContent: { UserName: mobile, Password, ClientID } })

async function upload(name: string, content: Buffer, token: string) {
  const body = new FormData()
  body.append('file', new Blob([new Uint8Array(content)]), name)
  const answer = await fetch(`${server.url}/MORV.Api.File/File/Upload?token=${token}`, { method: 'POST', body })
  return (await answer.json()) as { PostContent: [{ Address: string }] }
}

it.each([
  ['a plan with millions of rooms', 'MORV.Storage/UploadFiles/plans/floor-2000x2000.png', 404],
  [
    'a picture that is resized 300 times',
    `MORV.Storage/UploadFiles/photos/crack-1.jpg?x-oss-process=image${'/resize,w_9999'.repeat(300)}`,
    400,
  ],
  ['push messages without a client id', 'MORV.Push/Listen', 400],
])("a user who isn't signed in doesn't get %s", async (_, address, status) => {
  expect((await fetch(`${server.url}/${address}`)).status).toBe(status)
})

/** A PNG of 20,000 × 20,000 black pixels: a small file that fills the memory once it is unpacked. */
function hugePicture(): Buffer {
  // The length covers only the content, while the checksum covers name and content. Both must be
  // right, so that the picture is refused for its size and not as a damaged file.
  const chunk = (name: string, content: Buffer) => {
    const named = Buffer.concat([Buffer.from(name), content])
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(content.length)
    sum.writeUInt32BE(crc32(named))
    return Buffer.concat([length, named, sum])
  }
  // Width and height are 0x4e20 = 20,000 each, with one bit per pixel.
  const head = Buffer.from([0, 0, 0x4e, 0x20, 0, 0, 0x4e, 0x20, 1, 0, 0, 0, 0])
  // A row takes 20,000 / 8 = 2500 bytes plus one for its filter type. That makes about 50 MB of
  // zeros, which shrink to very little, but 1.6 GB at four bytes per pixel.
  const rows = deflateSync(Buffer.alloc(20_000 * 2501))
  // With `latin1`, \x89 stays a single byte; UTF-8 would turn it into two and spoil the signature.
  const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')
  return Buffer.concat([signature, chunk('IHDR', head), chunk('IDAT', rows), chunk('IEND', Buffer.alloc(0))])
}

/** A spreadsheet whose only cell is the last one possible, so that its table has billions of cells. */
function hugeTable(): Buffer {
  const schemas = 'http://schemas.openxmlformats.org'
  const relation = (type: string, target: string) =>
    `<Relationships xmlns="${schemas}/package/2006/relationships"><Relationship Id="r1" Type="${schemas}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`
  // The sheet claims 16,384 columns × 1,048,576 rows, about 17 billion cells, though it stores
  // just one.
  return createZipArchive({
    '[Content_Types].xml': `<Types xmlns="${schemas}/package/2006/content-types"/>`,
    '_rels/.rels': relation('officeDocument', 'xl/workbook.xml'),
    'xl/_rels/workbook.xml.rels': relation('worksheet', 'worksheets/sheet1.xml'),
    'xl/workbook.xml': `<workbook xmlns="${schemas}/spreadsheetml/2006/main" xmlns:r="${schemas}/officeDocument/2006/relationships"><sheets><sheet name="a" sheetId="1" r:id="r1"/></sheets></workbook>`,
    'xl/worksheets/sheet1.xml': `<worksheet xmlns="${schemas}/spreadsheetml/2006/main"><dimension ref="A1:XFD1048576"/><sheetData><row r="1048576"><c r="XFD1048576"><v>1</v></c></row></sheetData></worksheet>`,
  })
}

it('refuses small files that unpack to gigabytes, and goes on', async () => {
  const { Msg: token } = await signIn(samplePassword, '')
  const [picture, table] = await Promise.all([
    upload('a.png', hugePicture(), token),
    upload('a.xlsx', hugeTable(), token),
  ])
  const address = (file: typeof picture) => `${server.url}/MORV.Storage/${file.PostContent[0].Address}`
  expect((await fetch(`${address(picture)}?x-oss-process=image/resize,w_100`)).status).toBe(400)
  // The viewer reports the failure as text on its page, so the test looks for the message instead
  // of a status.
  const shown = await fetch(`${server.url}/Morv.OfficeViewer/op/view.aspx?src=${address(table)}`)
  expect(await shown.text()).toContain('文件已损坏，无法预览。')
})

it('makes no thumbnail of an SVG, whose drawing may take hours', async () => {
  const { Msg: token } = await signIn(samplePassword, '')
  // The drawing is tiny and uploaded under a .txt name, so neither its size nor its suffix reveals
  // why it needs to be refused.
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'
  const {
    PostContent: [{ Address }],
  } = await upload('a.txt', Buffer.from(drawing), token)
  expect((await fetch(`${server.url}/MORV.Storage/${Address}?x-oss-process=image/resize,w_100`)).status).toBe(400)
})

it("wrong passwords of a stranger don't lock out the phone that signed in before", async () => {
  // This has to come first: it makes the phone known before the wrong passwords arrive.
  await signIn(samplePassword, 'own phone')
  for (let number = 0; number < 6; number++) await signIn('guess', 'another')
  // Even the right password is refused now on the client that guessed, while the next line signs
  // in from the known phone.
  expect(await signIn(samplePassword, 'another')).toMatchObject({ State: 2, Msg: expect.stringContaining('10分钟') })
  expect(await signIn(samplePassword, 'own phone')).toMatchObject({ State: 1 })
})

it('limits the codes for one number, and those that one client asks for', async () => {
  const ask = async (number: string) =>
    (await post('MORV.Api.Login/Account/GetForgetPasswordPassCode', { PostContent: number })).State
  // Sent at the same time, so the limit of five must also hold for requests that overlap.
  const codes = await Promise.all(Array.from({ length: 8 }, () => ask(mobile)))
  expect(codes.filter((state) => state === 1)).toHaveLength(5)
  // Each number is new, so the limit for one number can't explain the refusal that follows; the
  // requests of this client add up.
  for (let number = 0; number < 12; number++) await ask(`1380000010${number}`)
  expect(await ask('13800000002')).toBe(2)
})

/** Must stay the last test, since it breaks the connection. */
it('reads a body of 40 MB only from known senders', async () => {
  // 40 MB lies between the 32 MB for unknown senders and the 300 MB for known ones, so the same
  // pieces serve both halves of the test.
  const pieces = Array.from({ length: 40 }, () => new Uint8Array(1_000_000))
  const answer = fetch(`${server.url}/MORV.Api.File/File/Upload?token=guess`, {
    method: 'POST',
    body: new Blob(pieces),
  })
  // The server may close the connection before the whole body is sent.
  expect(
    await answer.then(
      ({ status }) => status,
      () => 413,
    ),
  ).toBe(413)
  // `readBody` only needs the headers and the chunks, so a plain stream can stand for the request.
  // Without a content length, the size is only counted while reading.
  const request = Object.assign(Readable.from(pieces.map((piece) => Buffer.from(piece))), {
    headers: {},
  }) as unknown as IncomingMessage
  // The 33rd piece exceeds 32 MB; the sender is then accepted, the limit rises and reading
  // continues to the end.
  expect(await readBody(request, () => true)).toHaveLength(40_000_000)
})
