import { shell } from '@shell'
import { expect, it, vi } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { readAlbumPhotos } from '@/services/album'
import { savePhotoDrawing } from './saving'

const folder = '_doc/photos/'
const canvas = { toBlob: (take: BlobCallback) => take(new Blob()) } as HTMLCanvasElement

it('a drawing replaces the earlier one, unless a draft still shows that', async () => {
  const written: string[] = []
  Object.assign(shell, { database: await memoryDatabase() })
  shell.media.composePictures = (_, versions) => {
    written.push(...versions.map(({ path }) => path))
    return Promise.resolve([])
  }
  await DBUtils.openDatabase('zelmora', '')
  const first = { source: `${folder}a.jpg`, foreground: `${folder}fore_a.png`, thumb: `${folder}thumbnails/a.jpg` }
  await DBUtils.saveRecords('t_photos', 'CreateTime', { ...first, CreateTime: 1, IsHold: false })

  async function draw() {
    const { source, foreground = '' } = (await readAlbumPhotos())[0]!
    await savePhotoDrawing(canvas, { key: '', src: [source, foreground], CreateTime: 1, savePath: folder }, true)
    return written.splice(0)
  }
  const keepDraft = async (saveLocalTime: number) =>
    DBUtils.saveRecords('t_local_check', 'saveLocalTime', { saveLocalTime, pics: await readAlbumPhotos() })

  expect(await draw()).toEqual([first.foreground, first.thumb])
  await keepDraft(1)
  const second = await draw()
  expect(await draw()).toEqual(second)
  await keepDraft(2)
  // File names contain the time in ms, and the test may draw twice within one.
  vi.setSystemTime(Date.now() + 1)
  const all = [first.foreground, first.thumb, ...second, ...(await draw())]
  expect(new Set(all).size).toBe(6)
})
