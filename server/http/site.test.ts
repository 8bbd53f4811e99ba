// @vitest-environment node
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import type { Settings } from '../../shell/types'
import menu from '../menu.json' with { type: 'json' }
import { startServer } from '../start'

const site = join(import.meta.dirname, '../../public')

it('only the settings that the sample server sends name its services and records', async () => {
  const server = await startServer({ port: 0, site })
  onTestFinished(() => server.close())
  const response = await fetch(`${server.url}/settings.json`)
  expect(response.headers.get('Content-Type')).toContain('application/json')
  const { officeViewer, videoService, menu: entries } = (await response.json()) as Settings
  expect((await fetch(`${server.url}${officeViewer}/op/view.aspx`)).status).toBe(200)
  expect((await fetch(`${server.url}${videoService}/api/lapp/device/capture`, { method: 'POST' })).status).toBe(200)
  expect(entries).toContainEqual(expect.objectContaining({ name: '专项评分' }))

  // Other sites install this file, and copy entries of the menu.
  const installed = JSON.parse(await readFile(join(site, 'settings.json'), 'utf8')) as Partial<Settings>
  expect(installed.officeViewer ?? installed.videoService).toBeUndefined()
  expect(JSON.stringify(menu)).not.toContain('"ID"')
})
