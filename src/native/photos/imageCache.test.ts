/*
 * Checks how pictures named by records are downloaded, registered in `T_IMAGE_MAP` and found
 * again, with a database and a phone that exist in memory. A test steers the fake download and the
 * fake picture composer through `statusOf`, `broken` and `size`, then compares `asked`, the list
 * of requested addresses, with what should have gone over the network. The fakes read these
 * variables when they are called, so a test may change them between two downloads. `beforeEach`
 * sets them back and opens a new database, which keeps copies and refusals of one test out of the
 * next.
 */
import { shell } from '@shell'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { hash } from '@/utils'
import { findPictureCopies } from './imageCache'

const BASE = 'https://server.test/MORV.Api.File/'
/**
 * The HTTP status that the fake download answers with; 0 stands for a server that gave no answer.
 * It may return a promise, so that a test can let time pass during a request.
 */
let statusOf: (address: string) => number | Promise<number>
let broken: boolean
let asked: string[]
/** Size of each downloaded picture, in bytes. */
let size: number

beforeEach(async () => {
  memoryPhone.reset()
  Expansion.AliOSS.open = false
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  statusOf = () => 200
  broken = false
  asked = []
  size = 9
  shell.files.read = () => Promise.resolve({ size } as Blob)
  // Notes the address before the answer is known, so failed requests count in `asked`, too.
  shell.transfers.download = (address, _path, listener) => {
    asked.push(address)
    listener?.(size, size)
    return Promise.resolve(statusOf(address))
  }
  shell.media.composePictures = (_layers, versions) =>
    broken
      ? Promise.reject(Object.assign(new Error(), { name: 'EncodingError' }))
      : Promise.resolve(versions.map(({ path }) => ({ path, width: 100, height: 75, size: 9 })))
})

it('fetches each picture once and finds it by the address of its record', async () => {
  const progress = vi.fn()
  // Leaves two pictures to fetch: the repeated name, the blank entries, null and the number are
  // skipped.
  await NativeUtil.downloadImg(['a.jpg', 'a.jpg', '', ' ', null, 5 as never, `${BASE}b.jpg`], false, progress)
  expect(asked).toEqual([`${BASE}a.jpg`, `${BASE}b.jpg`])
  expect(progress).toHaveBeenLastCalledWith(100)
  expect(await NativeUtil.findImageSource(['a.jpg', 'b.jpg'])).toHaveLength(2)
  progress.mockClear()
  await NativeUtil.downloadImg(['a.jpg', 'b.jpg', `${BASE}b.jpg`], false, progress)
  // All three names have copies by now, the last two being the same picture, so there is no
  // request and not even a progress report.
  expect([asked.length, progress.mock.calls]).toEqual([2, []])
})

it.each(['plans/a.png', '/plans/a.png'])(
  'finds a picture that was named %s by its full address, too',
  async (address) => {
    await NativeUtil.downloadImg([address])
    // `namesOf` turns the full address into three spellings: itself, `plans/a.png` and
    // `/plans/a.png`. The result is keyed by the address that was asked for, not by the registered
    // one.
    expect([...(await findPictureCopies([`${BASE}plans/a.png`])).keys()]).toEqual([`${BASE}plans/a.png`])
  },
)

it('finds several pictures in the order in which they were saved', async () => {
  const names = ['b', 'a', 'd', 'c', 'e', 'f']
  for (const name of names) await NativeUtil.saveImageSource(`_doc/${name}.jpg`, name)
  // Asks in alphabetical order, which differs from the order of saving, so the result depends on
  // `ORDER BY rowid` and not on the order of the keys.
  const found = await NativeUtil.findImageSource([...names].sort())
  expect(found.map(({ path }) => path)).toEqual(names.map((name) => `_doc/${name}.jpg`))
})

it.each(['unreachable', 'broken'])('a picture that was %s is fetched again by the next download', async (fault) => {
  statusOf = () => (fault === 'unreachable' ? 0 : 200)
  broken = fault === 'broken'
  await NativeUtil.downloadImg(['a.jpg'])
  expect(await NativeUtil.findImageSource('a.jpg')).toEqual([])
  statusOf = () => 200
  broken = false
  await NativeUtil.downloadImg(['a.jpg'])
  await NativeUtil.downloadImg(['a.jpg'])
  // Two requests for three downloads: the first fails, the second succeeds, and the third finds
  // the copy.
  expect(asked).toEqual([1, 2].map(() => `${BASE}a.jpg`))
  expect(await NativeUtil.findImageSource('a.jpg')).toHaveLength(1)
})

it('returns how many pictures are missing because of the network, without those that the server lacks', async () => {
  const answers: Record<string, number> = { 'b.jpg': 404, 'c.jpg': 0, 'd.jpg': 503 }
  statusOf = (address) => (address.startsWith(BASE) ? (answers[address.slice(BASE.length)] ?? 200) : 0)
  const foreign = 'http://elsewhere.test/head.jpg'
  // Counts `c.jpg` (0) and `d.jpg` (503). The 404 is an answer that another try wouldn't change,
  // and the foreign picture isn't counted although its server is unreachable.
  expect(await NativeUtil.downloadImg([`${BASE}a.jpg`, 'b.jpg', 'c.jpg', 'd.jpg', foreign])).toBe(2)
})

describe('a picture from a foreign server', () => {
  const theirs = (name: string) => `https://elsewhere.test/MORV.Api.File/${name}`

  // Each address ends in `/a.jpg` but names something else: a file on another host, or `mine.jpg`
  // with `/a.jpg` merely in the query. URL parsers read the backslash as a slash. Such an address
  // must stay registered in full, never shortened to `a.jpg`.
  it.each([theirs('a.jpg'), `${BASE.slice(0, -1)}%2Fmine.jpg?/a.jpg`, `${BASE.slice(0, -1)}\\mine.jpg?/a.jpg`])(
    '%s never replaces a picture of our server',
    async (address) => {
      await NativeUtil.downloadImg([address])
      expect(await NativeUtil.findImageSource('a.jpg')).toEqual([])
      expect(await NativeUtil.findImageSource(address)).toHaveLength(1)
    },
  )

  it('is fetched after the pictures of our server', async () => {
    await NativeUtil.downloadImg([theirs('a.jpg'), 'b.jpg', 'c.jpg', 'd.jpg'])
    expect(asked).toEqual([...['b.jpg', 'c.jpg', 'd.jpg'].map((name) => BASE + name), theirs('a.jpg')])
  })

  it.each([
    ['larger than the limit', 413, ''],
    ['too large for the memory', 200, 'TooLargeError'],
    ['not a picture', 200, 'EncodingError'],
  ])('is never fetched again when it is %s', async (_, status, name) => {
    statusOf = () => status
    shell.media.composePictures = () => Promise.reject(Object.assign(new Error(), { name }))
    const removed = vi.fn(() => Promise.resolve())
    shell.files.remove = removed
    // The second round stands for a later start of the app. One request in total shows that the
    // refusal is stored, and that `bindImageSoure` respects it as well and uses the fallback.
    for (let start = 0; start < 2; start++) {
      expect(await NativeUtil.downloadImg([theirs('a.jpg')])).toBe(0)
      expect(await NativeUtil.bindImageSoure({}, 'head', theirs('a.jpg'), true, 'none.png', theirs('a.jpg'))).toBe(
        'none.png',
      )
    }
    // With status 413 no file reaches the composer, so there is nothing to remove; in the other
    // cases the downloaded file must be deleted once.
    expect([asked.length, removed.mock.calls.length]).toEqual([1, name ? 1 : 0])
  })

  it('is fetched again another day when it could not be read', async () => {
    // Fakes the date alone: timers and promises go on as usual, so awaited work still ends.
    vi.useFakeTimers({ toFake: ['Date'] })
    broken = true
    await NativeUtil.downloadImg([theirs('a.jpg')])
    broken = false
    // 25 hours later, the refusal that followed the `EncodingError` has run out.
    vi.setSystemTime(Date.now() + 25 * 60 * 60 * 1000)
    await NativeUtil.downloadImg([theirs('a.jpg')])
    vi.useRealTimers()
    expect(await NativeUtil.findImageSource(theirs('a.jpg'))).toHaveLength(1)
  })

  it('is not fetched once foreign pictures have used up their room', async () => {
    size = 200_000_000
    const all = Array.from({ length: 9 }, (_, index) => theirs(`${index}.jpg`))
    expect([await NativeUtil.downloadImg(all), await NativeUtil.downloadImg(all)]).toEqual([0, 0])
    expect(await NativeUtil.bindImageSoure({}, 'head', all[8], true, 'none.png', all[8])).toBe('none.png')
    // Two pictures take 400,000,000 of the 500,000,000 bytes, so a third is still let in and
    // brings the sum to 600,000,000. From then on nothing is left, and neither the second download
    // nor the binding sends a request.
    expect(asked).toEqual(all.slice(0, 3))
  })

  it('does not extend the time limit of the download, however many there are', async () => {
    vi.useFakeTimers({ toFake: ['Date'] })
    statusOf = () => {
      vi.setSystemTime(Date.now() + 60_000)
      return 200
    }
    expect(await NativeUtil.downloadImg(Array.from({ length: 30 }, (_, index) => theirs(`${index}.jpg`)))).toBe(0)
    vi.useRealTimers()
    expect(asked.length).toBeLessThan(6)
  })
})

it('two addresses with the same hash stay two pictures', async () => {
  await NativeUtil.saveImageSource('_doc/theirs.jpg', 'theirs')
  // Forces a collision: the row of `theirs` gets the id that `a.jpg` has. `findImageSource` must
  // then drop it by comparing `address`.
  await DBUtils.sql.update('T_IMAGE_MAP', { id: hash('a.jpg') })
  expect(await NativeUtil.findImageSource('a.jpg')).toEqual([])
  await NativeUtil.downloadImg(['a.jpg'])
  expect((await findPictureCopies(['a.jpg', 'theirs'])).get('a.jpg')?.path).toMatch(/ImageSource/)
})

it('fetches three pictures at a time, reports the progress of all, and stops when the phone is full', async () => {
  const names = Array.from({ length: 8 }, (_, index) => `${index}.jpg`)
  const percents: number[] = []
  let most = 0
  let running = 0
  shell.transfers.download = async (address, _path, listener) => {
    asked.push(address)
    // Raises the count before the wait below, which lets the other downloads start; `most` thus
    // holds the peak.
    most = Math.max(most, ++running)
    listener?.(1, 2)
    await new Promise((resolve) => setTimeout(resolve))
    listener?.(2, 2)
    running--
    return 200
  }
  expect(await NativeUtil.downloadImg(names, false, (percent) => percents.push(percent))).toBe(0)
  expect([asked.length, most]).toEqual([8, 3])
  // Equal to its sorted copy, so the progress never goes back while several pictures report in
  // turn.
  expect(percents).toEqual([...percents].sort((one, other) => one - other))
  expect([percents[0], percents.at(-1)]).toEqual([0.9 * 7, 100])

  asked = []
  shell.media.composePictures = () => Promise.reject(new Error('手机存储空间不足'))
  // The new folder makes these pictures unknown to the phone; the earlier names would be found and
  // not fetched.
  await expect(NativeUtil.downloadImg(names.map((name) => `more/${name}`))).rejects.toThrow('手机存储空间不足')
  // Each of the three parallel downloads fetched a picture that could not be saved, and the next one meanwhile.
  expect([asked.length, running]).toEqual([6, 0])
})

it.each(['QuotaExceededError', 'ClearedError'])(
  'stops at once when the phone can save nothing, and goes on later: %s',
  async (name) => {
    const names = Array.from({ length: 8 }, (_, index) => `${index}.jpg`)
    shell.transfers.download = (address) => {
      asked.push(address)
      return Promise.reject(Object.assign(new Error('full'), { name }))
    }
    await expect(NativeUtil.downloadImg(names)).rejects.toThrow('full')
    expect(asked.length).toBeLessThan(names.length)
    // With a fallback, `bindImageSoure` swallows these two errors; with the empty one below, it
    // passes them on.
    expect(await NativeUtil.bindImageSoure({}, 'head', 'a.jpg', true, 'web.png', 'a.jpg')).toBe('web.png')
    await expect(NativeUtil.bindImageSoure({}, 'head', 'a.jpg', true, '', 'a.jpg')).rejects.toThrow('full')
    shell.transfers.download = () => Promise.resolve(200)
    expect(await NativeUtil.downloadImg(names)).toBe(0)
    expect(await NativeUtil.findImageSource(names)).toHaveLength(names.length)
  },
)

it('gives up on a dead connection, and keeps the pictures that have arrived', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  statusOf = async (address) => {
    if (address.endsWith('/0.jpg')) return 200
    const failsAt = Date.now() + 30_000
    await new Promise((resolve) => setTimeout(resolve))
    // Requests that run side by side share their 30 seconds: the clock moves to the latest end
    // instead of adding up.
    vi.setSystemTime(Math.max(Date.now(), failsAt))
    return 0
  }
  // The 29 include pictures that were never requested, as the next line shows.
  expect(await NativeUtil.downloadImg(Array.from({ length: 30 }, (_, index) => `${index}.jpg`))).toBe(29)
  vi.useRealTimers()
  expect(asked.length).toBeLessThan(16)
  expect(await NativeUtil.findImageSource('0.jpg')).toHaveLength(1)
})

it('goes on after the phone has slept, without the pictures that were being fetched', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const wakesAt = Date.now() + 600_000
  statusOf = async (address) => {
    // The slash keeps `10.jpg` and the like out of the pattern. The three requests under way set
    // the clock to the same moment, ten minutes on, and fail; this single jump must not use up the
    // time for the other 27.
    if (!/\/[012]\.jpg$/.test(address)) return 200
    await new Promise((resolve) => setTimeout(resolve))
    vi.setSystemTime(wakesAt)
    return 0
  }
  expect(await NativeUtil.downloadImg(Array.from({ length: 30 }, (_, index) => `${index}.jpg`))).toBe(3)
  vi.useRealTimers()
})

it('shows a new picture in full, later its thumbnail, and the fallback for a missing picture', async () => {
  const person: { head?: string } = {}
  const bind = (key?: string, address?: string) =>
    NativeUtil.bindImageSoure(person, 'head', key, true, 'none.png', address)
  // Without an address there is nothing to download from, so an unknown key gives the fallback.
  expect(await bind('a.jpg')).toBe('none.png')
  expect(await bind('a.jpg', 'a.jpg')).toMatch(/^\/_downloads\/ImageSource\/\w+\.jpg$/)
  expect(await bind('a.jpg')).toMatch(/^\/_downloads\/thumbnails\/\w+\.jpg$/)
  expect(person.head).toMatch(/thumbnails/)
  expect(await bind(undefined)).toBe('none.png')
  expect(await NativeUtil.findImageSource([null, undefined])).toEqual([])
  broken = true
  // A damaged picture is thrown in spite of the fallback, which covers a full or cleared phone but
  // not an `EncodingError`.
  await expect(bind('b.jpg', 'b.jpg')).rejects.toThrow()
})
