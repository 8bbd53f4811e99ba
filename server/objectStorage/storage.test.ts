import { afterAll, beforeAll, expect, it } from 'vitest'
import { signedUploadPolicy } from '../../src/app/objectStorage/signatures'
import type { OssCredentials } from '../../src/app/objectStorage/grant'
import { type SampleServer, sampleAccounts, samplePassword, startServer } from '../start'

let server: SampleServer
let credentials: OssCredentials

async function ask<T>(path: string, request: object) {
  const answer = await fetch(`${server.url}/${path}`, { method: 'POST', body: JSON.stringify(request) })
  return (await answer.json()) as { Msg: string; PostContent: T }
}

beforeAll(async () => {
  server = await startServer({ port: 0 })
  const PostContent = { UserName: sampleAccounts[0]!.mobile, Password: samplePassword, ClientID: null }
  const { Msg: Token } = await ask('MORV.Api.Login/Account/VENAPPLogin', { PostContent })
  credentials = (
    await ask<OssCredentials>('MORV.Api.File/OssSTS/GetSimpleSts', { Token, PostContent: 'public', saveLocalTime: 1 })
  ).PostContent
})
afterAll(() => server.close())

const picture = '\xff\xd8\xff\xe0'
const id = '0f9a3c52-6c1d-4e0a-9a55-3f6d8f0c1b2e'

it.each([
  ['stores a new photo', `UploadFiles/.jpg/20240105/${id}.jpg`, picture, 200],
  ['refuses another photo in the place of the first', `UploadFiles/.jpg/20240105/${id}.jpg`, picture, 409],
  ['refuses a web page that is called a photo', `UploadFiles/.jpg/20240106/${id}.jpg`, '<script>', 400],
  ['refuses to replace a document of the company', 'UploadFiles/documents/新制度.pdf', '%PDF-1.7', 403],
  ['refuses a file outside the upload folder', `UploadFiles/.jpg/20240105/../../../${id}.jpg`, picture, 403],
  ['refuses a web page in the folder for photos', `UploadFiles/.jpg/20240105/${id}.html`, '<script>', 403],
])('%s', async (_name, key, content, status) => {
  const form = new FormData()
  const fields = {
    key,
    ...(await signedUploadPolicy(credentials)),
    success_action_status: '200',
    OSSAccessKeyId: credentials.AccessKeyId,
    'x-oss-security-token': credentials.SecurityToken,
  }
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  form.append('file', new Blob([Uint8Array.from(content, (letter) => letter.charCodeAt(0))]), 'a')
  expect((await fetch(credentials.OssUrl, { method: 'POST', body: form })).status).toBe(status)
})
