import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { readAlbumPhotos, deletePhotos } from './album'

let removed: string[]

beforeEach(async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  removed = []
  Object.assign(shell.files, { remove: (path: string) => Promise.resolve(void removed.push(path)) })
})

const photo = (CreateTime: number) => ({
  CreateTime,
  IsHold: false,
  source: `_doc/photos/${CreateTime}.jpg`,
  foreground: `_doc/photos/fore_${CreateTime}.png`,
})

it('deletes photos from the album with their files, except files that a draft uses and photos outside the album', async () => {
  await DBUtils.saveRecords('t_photos', 'CreateTime', [photo(1), photo(2), photo(3)])
  await DBUtils.saveRecords('t_local_check', 'saveLocalTime', { saveLocalTime: 1, pics: [{ source: photo(2).source }] })
  await deletePhotos([photo(1), photo(1), photo(2), { source: '_doc/taken in a form.jpg' }])
  expect((await readAlbumPhotos()).map(({ CreateTime }) => CreateTime)).toEqual([3])
  expect(new Set(removed)).toEqual(new Set([photo(1).source, photo(1).foreground, photo(2).foreground]))
})
