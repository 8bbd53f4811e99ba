import { expect, it } from 'vitest'
import { startServer } from '../start'

it('shows a document as a page in which nothing can run', async () => {
  const server = await startServer({ port: 0 })
  const view = async (path: string) => {
    const answer = await fetch(`${server.url}/Morv.OfficeViewer/op/view.aspx?src=${server.url}/MORV.Storage/${path}`)
    return { text: await answer.text(), policy: answer.headers.get('Content-Security-Policy') }
  }
  const shown = await view('UploadFiles/documents/质量奖惩细则.docx')
  expect(shown.text).toContain('<p>质量奖惩细则</p>')
  expect(shown.policy).toMatch(/^sandbox allow-popups[\w -]*; default-src 'none'/)
  expect((await view('UploadFiles/documents/../../start.docx')).text).toContain('无法预览')
  await server.close()
})
