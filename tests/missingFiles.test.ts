import { cpSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'vitest'
import { startServer } from '../server/start'
import { SITE, TestPhone } from './support/site'

test('what a bad network has withheld is named, and comes when it is asked for again', async () => {
  const site = mkdtempSync(join(tmpdir(), 'site-'))
  const deliver = () => cpSync(SITE, site, { recursive: true })
  const withhold = (name: RegExp) => {
    for (const file of readdirSync(join(site, 'assets'))) if (name.test(file)) rmSync(join(site, 'assets', file))
  }
  deliver()
  withhold(/^framework-/)
  const server = await startServer({ port: 0, site, test: true })
  const phone = await TestPhone.start(server.url)
  await phone.page.getByText('应用没有下载完整').waitFor()
  deliver()
  withhold(/^pages-/)
  await phone.page.getByRole('button', { name: '重试' }).click()
  await phone.inFront('#/login')

  await phone.open('aboutMe')
  const about = await phone.view('#/aboutMe')
  await about.getByText('页面没有打开').waitFor()
  deliver()
  await about.getByRole('button', { name: '重新加载' }).click()
  await about.getByText('检查新版本').waitFor()
  await phone.page.getByRole('button', { name: '返回' }).last().click()
  await phone.inFront('#/login')
  await phone.close()
  await server.close()
  rmSync(site, { recursive: true })
})
