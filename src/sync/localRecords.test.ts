import { beforeEach, expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { createLocalRecordStore } from './localRecords'

interface Visit {
  saveLocalTime: string
  photos: { source: string }[]
  old: { source: string }[]
}

const visits = createLocalRecordStore<Visit>('t_local_visit', {
  photos: ({ photos, old }) => [...photos, ...old],
  unshown: ({ old }) => old,
})
const visit = (saveLocalTime: string, ...sources: string[]): Visit => ({
  saveLocalTime,
  photos: sources.map((source) => ({ source })),
  old: [],
})
let removed: string[]

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  removed = []
  shell.files.exists = () => Promise.resolve(true)
  shell.files.remove = (path) => Promise.resolve(void removed.push(path))
  shell.media.composePictures = () => Promise.resolve([] as never)
})

it('photos are deleted with their record, unless another record names them', async () => {
  await visits.save(visit('first', '_doc/shared.jpg', '_doc/own.jpg'))
  await visits.save(visit('second', '_doc/shared.jpg'))
  await visits.remove(visit('first', '_doc/shared.jpg', '_doc/own.jpg'))
  expect([removed, (await visits.find()).map(({ saveLocalTime }) => saveLocalTime)]).toEqual([
    ['_doc/own.jpg'],
    ['second'],
  ])
})

it('photos that the form no longer shows are moved to the album when the record is deleted', async () => {
  await visits.remove({ ...visit('never stored'), old: [{ source: '_doc/old.jpg' }] })
  expect(await DBUtils.sql.select('t_photos')).toHaveLength(1)
})
