import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { FileStore } from './files'

it('a file is intact after two uploads at once, and a sample after two requests at once', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'files-'))
  const files = new FileStore(join(folder, 'own'), new FileStore(join(folder, 'shelf')))
  const [key, content] = ['UploadFiles/.jpg/20240105/a.jpg', Buffer.from('photo')]
  await Promise.all([files.put(key, content), files.put(key, content)])
  expect((await files.get(key))?.content).toEqual(content)
  const [one, other] = await Promise.all([0, 1].map(() => files.get('UploadFiles/plans/site-5.png')))
  expect(one?.content.length).toBeGreaterThan(1000)
  expect(other).toEqual(one)
  rmSync(folder, { recursive: true })
})
