import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'

const BASE = 'https://server.test/MORV.Api.File/'
let reachable: (address: string) => boolean
let broken: boolean
let asked: string[]

beforeEach(async () => {
  memoryPhone.reset()
  Expansion.AliOSS.open = false
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  reachable = () => true
  broken = false
  asked = []
  shell.transfers.download = (address) => {
    asked.push(address)
    return Promise.resolve(reachable(address) ? 200 : 0)
  }
  shell.media.draw = (_layers, versions) => broken
    ? Promise.reject(Object.assign(new Error(), { name: 'EncodingError' }))
    : Promise.resolve(versions.map(({ path }) => ({ path, width: 100, height: 75, size: 9 })))
})

it('fetches each picture once and finds it by the address of its record', async () => {
  const progress = vi.fn()
  await NativeUtil.downloadImg(['a.jpg', 'a.jpg', '', ' ', null, `${BASE}b.jpg`], false, progress)
  expect(asked).toEqual([`${BASE}a.jpg`, `${BASE}b.jpg`])
  expect(progress).toHaveBeenLastCalledWith(100)
  expect(await NativeUtil.findImageSource(['a.jpg', 'b.jpg'])).toHaveLength(2)
  progress.mockClear()
  await NativeUtil.downloadImg(['a.jpg', 'b.jpg', `${BASE}b.jpg`], false, progress)
  expect([asked.length, progress.mock.calls]).toEqual([2, []])
})

it.each(['unreachable', 'broken'])('asks again for a picture that was %s, until it stands', async (fault) => {
  reachable = () => fault !== 'unreachable'
  broken = fault === 'broken'
  await NativeUtil.downloadImg(['a.jpg'])
  expect(await NativeUtil.findImageSource('a.jpg')).toEqual([])
  reachable = () => true
  broken = false
  await NativeUtil.downloadImg([])
  await NativeUtil.downloadImg([])
  expect(asked).toEqual([1, 2].map(() => `${BASE}a.jpg`))
  expect(await NativeUtil.findImageSource('a.jpg')).toHaveLength(1)
})

it('shows a picture in full at first, then its thumbnail, and the fallback for what can not be had', async () => {
  const person: { head?: string } = {}
  const bind = (key: string, address?: string) => NativeUtil.bindImageSoure(person, 'head', key, true, 'none.png', address)
  expect(await bind('a.jpg')).toBe('none.png')
  expect(await bind('a.jpg', 'a.jpg')).toMatch(/^\/_downloads\/ImageSource\/\w+\.jpg$/)
  expect(await bind('a.jpg')).toMatch(/^\/_downloads\/thumbnails\/\w+\.jpg$/)
  expect(person.head).toMatch(/thumbnails/)
  broken = true
  expect(await bind('b.jpg', 'b.jpg')).toBe('none.png')
})
