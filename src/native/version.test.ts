import { afterEach, expect, it, vi } from 'vitest'
import { checkApplicationVersion } from './version'

const answer = (body: string, status = 200) => {
  const request = vi.fn<(address: string) => Promise<Response>>().mockResolvedValue(new Response(body, { status }))
  vi.stubGlobal('fetch', request)
  return request
}

afterEach(() => {
  vi.unstubAllGlobals()
})

it.each([
  ['3.3.1', -1],
  ['3.3', 0],
  ['3.2.9', 1],
])('when the server offers version %s, the status is %i', async (lastVersionStr, status) => {
  const file = { ANDROID: { lastVersionStr, pagePath: 'app.apk' } }
  const request = answer(JSON.stringify(file))
  expect(await checkApplicationVersion()).toEqual({ data: file, status })
  expect(request.mock.calls[0]![0]).toMatch(/^https:\/\/server\.test\/appDownload\/appDownloadConfig2\.json\?date=\d+$/)
})

it.each([
  ['{}', 404, '无法获取最新版本信息'],
  ['<html>', 200, '无法解析版本信息'],
  ['{"IOS":{}}', 200, '没有适用于本机系统的版本信息'],
])('rejects the version file %s with HTTP status %i', async (body, status, message) => {
  answer(body, status)
  await expect(checkApplicationVersion()).rejects.toThrow(message)
})

it('rejects when the server can not be reached', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  await expect(checkApplicationVersion()).rejects.toThrow('无法获取最新版本信息')
})
