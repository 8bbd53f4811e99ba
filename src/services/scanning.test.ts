import { beforeEach, expect, it } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { openScannedText } from './scanning'

beforeEach(() => memoryPhone.reset())

/** Scans a text, and returns the route of the page that opens; null if the text is rejected. */
async function opened(text: string) {
  const viewsBefore = new Set(memoryPhone.views)
  const isKnown = await openScannedText(text)
  const address = memoryPhone.views.find((view) => !viewsBefore.has(view))?.address.replace(/^.*#\//, '')
  return isKnown ? decodeURIComponent(address ?? '') : null
}

it.each([
  ['https://site.test/a?b=1#c', 'https://site.test/a?b=1#c'],
  ['HTTP://SITE.TEST/A', 'HTTP://SITE.TEST/A'],
  [{ type: 'issue', content: 'p1' }, 'ProjectProblemsDetail?CheckProblemID=p1'],
  [{ type: 'newPhotoTransmissionTask', content: 't1' }, 'photos?id=t1&onlySelect=true&maxLength=0'],
  [{ type: 'newPhotoTransmissionTask', content: 't1', maxLen: 3 }, 'photos?id=t1&onlySelect=true&maxLength=3'],
  ['http', null],
  ['httpd', null],
  ['http://', null],
  ['javascript:alert(1)', null],
  ['file:///etc/hosts', null],
  ['6901234567892', null],
  ['null', null],
  [{ type: 'issue' }, null],
  [{ type: 'issue', content: '' }, null],
  [{ type: 'ISSUE', content: 'p1' }, null],
  // An SVG that includes itself could block all pages.
  [{ type: 'jpg', content: 'data:image/svg+xml,<svg/>' }, null],
  [{ type: 'png', content: ' Da\nta:image/png;base64,AAAA' }, null],
  [{ type: 'png', content: 'UploadFiles/a.png' }, 'pictureView?session=ImgList'],
])('the scanned text %j opens %s', async (code, page) => {
  expect(await opened(typeof code === 'string' ? code : JSON.stringify(code))).toBe(page)
})

it('passes the address of a scanned picture to the picture page', async () => {
  expect(await opened('{"type":"png","content":"https://site.test/a.png"}')).toBe('pictureView?session=ImgList')
  expect(JSON.parse(JSON.parse(memoryPhone.session.get('ImgList')!) as string)).toEqual(['https://site.test/a.png'])
})
