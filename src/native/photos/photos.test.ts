/*
 * Runs the photo functions against a phone that exists only in memory and checks what they leave
 * behind: album rows, files, messages and drawing orders. Before each test the database is new,
 * `files` is empty and `refused` lets every write pass; a test then puts errors into `refused` or
 * replaces single `shell` functions to make a step fail. Calls that wait for an answer are started
 * without `await`, so that `tap` can answer their dialog. The last group fills `files` with old
 * photos and checks which of them the search for leftovers deletes.
 */
import { shell, type StoredPicture } from '@shell'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { exposeLoginEndHandlers } from '@/app/loginEnd'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { materialArrivalDrafts } from '@/services/materialAcceptance'
import { movePhotosToAlbum, moveUnsavedPhotosToAlbum } from './album'
import { deleteUnneededPhotos, deleteUnneededPhotosOnceADay } from './leftovers'
import { deleteUnusedPhoneFiles } from './owners'
import { thumbnailPathOf } from './paths'
import type { PhotoRecord } from './records'
import { isCancelledError } from './saving'

/**
 * Months count from 0, so 4 is May. The date is built in local time, so the expected stamp
 * "2026-05-06 07:08:09" holds in whatever time zone the tests run.
 */
const TAKEN_AT = new Date(2026, 4, 6, 7, 8, 9).getTime()
/**
 * The tests tell two kinds of failure apart by `name`: a full phone may have room later, so the
 * photo is kept or the user is asked, while a picture that can't be decoded is given up.
 */
const full = () => Object.assign(new Error('手机存储空间不足'), { name: 'QuotaExceededError' })
const broken = () => Object.assign(new Error('图片已损坏或格式不受支持'), { name: 'EncodingError' })

/** The files on the phone. A path that matches a pattern of `refused` can't be written. */
let files: Set<string>
/**
 * The keys are RegExp objects, which a Map compares by identity. Lift a refusal with `clear()`:
 * `delete` with an equal pattern written anew would find nothing.
 */
let refused: Map<RegExp, Error>

/**
 * Throws before the path is added, so a refused write leaves no file. Being async, it gives the
 * caller a rejected promise, as a real write would.
 */
async function keepFile(path: string) {
  for (const [pattern, error] of refused) if (pattern.test(path)) throw error
  files.add(path)
}

const albumRows = () => DBUtils.sql.select<PhotoRecord>('t_photos')

// The functions below read `files` and `refused` at the time of the call. A test may therefore
// assign a whole new Set to `files` and they will use it.
beforeEach(async () => {
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ UserName: '周敏' }))
  files = new Set()
  refused = new Map()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  Object.assign(shell.files, {
    exists: (path: string) => Promise.resolve(files.has(path)),
    write: keepFile,
    // `void` drops the boolean that `Set.delete` returns. Removing a path that isn't there
    // succeeds, too.
    remove: (path: string) => Promise.resolve(void files.delete(path)),
  })
  // Each picture gets the same time, so tests that take several also check that equal times don't
  // collide. `composePictures` is a new mock for each test, so its recorded calls start at none.
  Object.assign(shell.media, {
    takePicture: () => Promise.resolve({ file: new Blob(['x']), time: TAKEN_AT }),
    composePictures: vi.fn<typeof shell.media.composePictures>(async (_layers, versions) => {
      // Writes one version after the other. If a later one is refused, the whole call fails
      // although the earlier files are already there, so the code under test has to cope with
      // half-finished work.
      for (const { path } of versions) await keepFile(path)
      return versions.map(({ path }): StoredPicture => ({ path, width: 1280, height: 960, size: 9 }))
    }),
  })
})

/** Taps a button of the dialog that is open, and returns the text of the dialog. */
async function tap(button: number) {
  // Polls, because the dialog appears only after the pending call has run through several
  // asynchronous steps.
  const dialog = await vi.waitUntil(() => memoryPhone.views.find(({ address }) => address.includes('/dialog.html')))
  const question = String(dialog.extras.dialogContent)
  // Answers through the handler key that the dialog was opened with, then closes the dialog.
  // Without the closing, the next `tap` could find this one again instead of the next question.
  EventUtil.trigger(String(dialog.extras.callbackHandlerKey), button)
  dialog.close()
  return question
}

describe('a photo of the album', () => {
  it('is stamped with its time and the name of the user who took it', async () => {
    const photo = await NativeUtil.addPhoto()
    expect(photo).toMatchObject({ CreateTime: TAKEN_AT, IsHold: false })
    expect(await albumRows()).toEqual([photo])
    expect(memoryPhone.current.hasInput).toBe(true)
    const [, versions] = vi.mocked(shell.media.composePictures).mock.lastCall!
    // One order draws two versions, and both must carry the same two stamp lines.
    expect(versions.map(({ stamp }) => stamp?.lines)).toEqual([1, 2].map(() => ['2026-05-06 07:08:09', '周敏']))
  })

  it('is saved even if its stamp fails, which is added later with the original time and name', async () => {
    // Only the stamp layer is refused. The photo itself must still be stored, with the reason in a
    // message instead of a question.
    refused.set(/fore_/, full())
    const photo = await NativeUtil.addPhoto()
    expect(files).toEqual(new Set([photo.source]))
    expect(memoryPhone.toasts).toEqual(['照片已保存，水印稍后生成：手机存储空间不足'])
    refused.clear()
    // Another user signs in before the stamp is made up for. The stamp must still show the first
    // one, so the name has to come from the row and not from the current login.
    memoryPhone.storage.set('UserInfo', JSON.stringify({ UserName: '陈立群' }))
    const [row] = await albumRows()
    // Completes the same row twice at once. Both calls must share one drawing; otherwise a second
    // set of layers would lie on the phone unnamed.
    const [complete] = await Promise.all([NativeUtil.completePhoto(row!), NativeUtil.completePhoto(row!)])
    expect(await albumRows()).toEqual([complete])
    expect(files).toEqual(new Set([complete.source, complete.foreground, complete.thumb]))
    // The first two orders belong to `addPhoto`: the one that failed at the stamp and the one
    // without it. Exactly one order may follow.
    const drawn = vi.mocked(shell.media.composePictures).mock.calls.slice(2)
    expect(drawn.map(([, [version]]) => version?.stamp?.lines[1])).toEqual(['周敏'])
  })

  it.each([
    ['is full', full(), '手机存储空间不足'],
    [
      'fails with an English message',
      new DOMException('The file could not be read', 'NotReadableError'),
      '手机处理文件时出错',
    ],
  ])('can be saved by another attempt when the phone %s', async (_, error, reason) => {
    // The album's own path is refused here, so nothing is saved and the user has to be asked. The
    // Chinese message is shown as it is, while the English one is replaced by a general sentence.
    refused.set(/photos/, error)
    const adding = NativeUtil.addPhoto()
    // The answer -1 doesn't give the photo up: the question comes back, and the second `tap`
    // answers it with 1.
    expect(await tap(-1)).toBe(`${reason}，照片还没有保存。`)
    refused.clear()
    await tap(1)
    const photo = await adding
    expect(await albumRows()).toEqual([photo])
  })

  it('can be saved by another attempt when its row could not be stored', async () => {
    // Only the first call fails; later ones reach the real function. The files are already written
    // at that point, so the new attempt has to end with one row that matches the returned photo.
    vi.spyOn(DBUtils, 'saveRecords').mockRejectedValueOnce(full())
    const adding = NativeUtil.addPhoto()
    expect(await tap(1)).toBe('手机存储空间不足，照片还没有保存。')
    const photo = await adding
    expect(await albumRows()).toEqual([photo])
  })

  it('gets a missing stamp, but never a second one', async () => {
    const owed = { source: '_doc/1_a.jpg', foreground: '', taken: { time: TAKEN_AT, name: '周敏' } }
    // The second argument ends up in the new file names: "1_a" and 2 give "fore_1_a2.png" and
    // "1_a2.jpg".
    const stamped = await NativeUtil.completePhoto(owed, 2)
    expect(stamped).toEqual({ ...owed, foreground: '_doc/fore_1_a2.png', thumb: '_doc/thumbnails/1_a2.jpg' })
    expect(await NativeUtil.completePhoto(stamped)).toEqual(stamped)
    const [[, [version]]] = vi.mocked(shell.media.composePictures).mock.calls as [
      Parameters<typeof shell.media.composePictures>,
    ]
    expect([version!.stampOnly, version!.stamp!.lines]).toEqual([true, ['2026-05-06 07:08:09', '周敏']])
  })

  it('does not replace another photo of the same time', async () => {
    const photos = [await NativeUtil.addPhoto(), await NativeUtil.addPhoto()]
    // `CreateTime` identifies a row, so the second photo moves on by 1 ms instead of overwriting
    // the first.
    expect(photos.map(({ CreateTime }) => CreateTime)).toEqual([TAKEN_AT, TAKEN_AT + 1])
    expect(await albumRows()).toHaveLength(2)
  })

  it('that can not be read leads to a message, not to a question', async () => {
    refused.set(/photos/, broken())
    await expect(NativeUtil.addPhoto()).rejects.toThrow('图片已损坏')
    expect(memoryPhone.toasts).toEqual(['图片已损坏或格式不受支持，请重试'])
  })

  it('is rescued after the phone has stopped, unless a draft names it or its page was closed before', async () => {
    const take = () => NativeUtil.openCamera()
    const pages = ['form', 'closed'].map((id) => memoryPhone.create({ id, address: '' }))
    // Photos belong to the page that is current when they are taken. The first one is taken on the
    // page that is closed below, the other two on the form that stays open.
    memoryPhone.current = pages[1]!
    await take()
    memoryPhone.current = pages[0]!
    const [drafted, lost] = [await take(), await take()]
    await DBUtils.saveRecords('t_local_check', 'saveLocalTime', {
      saveLocalTime: 1,
      pics: [{ source: drafted.target }],
    })
    pages[1]!.close()

    refused.set(/photos/, full())
    // A failed rescue counts 0 and must not forget the photo: the next attempt, with room again,
    // moves it. The one after that finds nothing left.
    expect(await moveUnsavedPhotosToAlbum()).toBe(0)
    refused.clear()
    expect([await moveUnsavedPhotosToAlbum(), await moveUnsavedPhotosToAlbum()]).toEqual([1, 0])
    const [row] = await albumRows()
    expect(row).toMatchObject({ CreateTime: TAKEN_AT, taken: lost.taken })
    expect([files.has(row!.source), files.has(lost.target), files.has(drafted.target)]).toEqual([true, false, true])
  })

  it('is rescued even if the phone has stopped before compressing it', async () => {
    // A promise that never settles plays the phone stopping in the middle of compressing. Awaiting
    // `openCamera` would hang for the same reason.
    vi.mocked(shell.media.composePictures).mockReturnValueOnce(new Promise(() => {}))
    void NativeUtil.openCamera()
    await vi.waitUntil(() => vi.mocked(shell.media.composePictures).mock.calls.length)
    expect(await moveUnsavedPhotosToAlbum()).toBe(1)
    const [row] = await albumRows()
    expect([row!.taken, files]).toEqual([{ time: TAKEN_AT, name: '周敏' }, new Set([row!.source])])
  })

  it.each([
    [{}, { width: 1280, quality: 80 }],
    [{ width: 600 }, { width: 600, quality: 80 }],
  ])('gets the width that its page asks for: %j', async (wanted, version) => {
    const { target } = await NativeUtil.openCamera(wanted, '_doc/signature.jpg')
    expect(target).toBe('_doc/signature.jpg')
    expect(vi.mocked(shell.media.composePictures).mock.lastCall![1]).toEqual([{ ...version, path: target }])
  })

  it('is saved on a full phone in the room of its original', async () => {
    // Keeps the earlier mock, since the replacement calls it. Drawing fails as long as an original
    // lies in "_doc/held/", so the photo can only be saved once the original has made room.
    const { composePictures } = shell.media
    const hasOriginal = () => [...files].some((path) => path.startsWith('_doc/held/'))
    shell.media.composePictures = (...order) => (hasOriginal() ? Promise.reject(full()) : composePictures(...order))
    const { target } = await NativeUtil.openCamera()
    expect(files).toEqual(new Set([target]))
  })

  it('is rescued when the end of the login has closed its form', async () => {
    exposeLoginEndHandlers()
    const page = memoryPhone.current
    await NativeUtil.openCamera()
    // Unlike a page that the user closes, one closed after this call keeps its claim to be
    // rescued.
    await page.callForResult('loginEnds')
    page.close()
    expect([await moveUnsavedPhotosToAlbum(), (await albumRows()).length]).toEqual([1, 1])
  })

  it('that crashes the phone does so at one start only', async () => {
    await NativeUtil.openCamera()
    vi.mocked(shell.media.composePictures).mockReturnValueOnce(new Promise(() => {}))
    void moveUnsavedPhotosToAlbum()
    await vi.waitUntil(() => vi.mocked(shell.media.composePictures).mock.calls.length === 2)
    // The first rescue still hangs in its drawing. The second must leave that photo alone, so a
    // photo has to be marked before it is drawn, not after.
    expect(await moveUnsavedPhotosToAlbum()).toBe(0)
    expect(shell.media.composePictures).toHaveBeenCalledTimes(2)
  })

  it('goes to the album when its form has sent other photos', async () => {
    const [untyped, typed] = [await NativeUtil.openCamera(), await NativeUtil.openCamera()]
    const draft = { MaterialAcceptanceID: 'm', Content: '', pics: [untyped], imgTree: [{ imgs: [typed] }] }
    await materialArrivalDrafts.save(draft as never)
    await materialArrivalDrafts.remove(draft as never)
    // Both photos lose their draft, but exactly one may reach the album, and no file of the other
    // may remain.
    const [row, ...others] = await albumRows()
    expect([others, files]).toEqual([[], new Set([row!.source])])
  })

  it.each([
    ['taken by the camera is stamped in the album', () => NativeUtil.openCamera(), ['2026-05-06 07:08:09', '周敏']],
    ['from the gallery gets no stamp in the album', () => ({ source: '_downloads/ImageSoure/1_a.jpg' }), undefined],
  ])('%s', async (_name, choose, lines) => {
    const photo = await choose()
    files.add('_downloads/ImageSoure/1_a.jpg')
    await movePhotosToAlbum([photo])
    const [row] = await albumRows()
    // If completing the gallery picture drew a stamp, the last order would hold that single
    // version and not the two without stamp lines.
    await NativeUtil.completePhoto(row!)
    const [, versions] = vi.mocked(shell.media.composePictures).mock.lastCall!
    expect(versions.map(({ stamp }) => stamp?.lines)).toEqual([lines, lines])
  })

  it('that can not be read is deleted with its draft', async () => {
    const draft = {
      MaterialAcceptanceID: 'm',
      Content: '',
      pics: [await NativeUtil.openCamera()],
      imgTree: [{ imgs: [] }],
    }
    await materialArrivalDrafts.save(draft as never)
    // Set only after the photo is taken and the draft saved, so that nothing but the move to the
    // album fails.
    refused.set(/photos/, broken())
    await materialArrivalDrafts.remove(draft as never)
    expect([await materialArrivalDrafts.find(), await albumRows(), files.size]).toEqual([[], [], 0])
  })

  it('that the user cancels leaves no file and no message', async () => {
    shell.media.takePicture = () => Promise.resolve(null)
    expect(isCancelledError(await NativeUtil.addPhoto().catch((error: unknown) => error))).toBe(true)
    expect([files.size, memoryPhone.toasts]).toEqual([0, []])
  })
})

it('a gallery picture that can not be read is skipped and does not count', async () => {
  const chosen = ['a.jpg', 'b.png', 'c.jpg'].map(
    (name) => new File(['x'], name, { type: name.endsWith('png') ? 'image/png' : 'image/jpeg' }),
  )
  // Six pictures for a limit of 3. The refused "b.png" takes no place, so a, c and the second a
  // fill the limit, and the rest leads to the message about it.
  shell.media.choosePictures = () => Promise.resolve([...chosen, ...chosen])
  refused.set(/png/, broken())
  const pictures = await NativeUtil.OpenAlbum(true, 3)
  expect(pictures).toHaveLength(3)
  expect(memoryPhone.toasts).toEqual(['无法引用此图片', '最多选择3张照片'])
  expect(files).toEqual(new Set(pictures.flatMap(({ source, thumb }) => [source, thumb])))
})

it.each([
  [10.6, /^_doc\/videos\/\w+\.mov$/, []],
  [14, /^_doc\/videos\/\w+\.mov$/, ['视频超过10秒，已为您保留']],
])(
  'a video of %d seconds is kept, with a message if it is longer than the allowed 10',
  async (duration, path, toasts) => {
    shell.files.write = () => Promise.resolve()
    // The name holds a space, which `\w+` in the expected path doesn't allow: the stored name must
    // be a new one that keeps only the ending.
    shell.media.recordVideo = () => Promise.resolve(new File(['x'], 'IMG 1.mov'))
    shell.media.videoDuration = () => Promise.resolve(duration)
    expect((await NativeUtil.recordVideo({ videoMaximumDuration: 10 })) ?? '').toMatch(path)
    expect(memoryPhone.toasts).toEqual(toasts)
  },
)

it('a file is deleted only when no draft, queue or album names it and it shows no record', async () => {
  const paths = ['drafted', 'in the album', 'free'].map((name) => `_doc/photos/${name}.jpg`)
  // "free.jpg.png" begins with the whole path of "free.jpg" and must survive its deletion.
  files = new Set([...paths, '_doc/photos/free.jpg.png'])
  await DBUtils.saveRecords('t_local_check', 'saveLocalTime', { saveLocalTime: 1, pics: [{ source: paths[0] }] })
  await DBUtils.saveRecords('t_photos', 'CreateTime', { CreateTime: 1, source: paths[1] })
  await NativeUtil.saveImageSource('_doc/arrived.jpg', 'site/a.jpg', false)
  files.add('_doc/arrived.jpg')
  // Entries that are undefined or don't begin with "_" are passed over, so callers may hand in
  // optional fields and server addresses.
  await deleteUnusedPhoneFiles([...paths, '_doc/arrived.jpg', undefined, 'https://server.test/a.jpg'])
  expect([...files]).toEqual([paths[0], paths[1], '_doc/photos/free.jpg.png', '_doc/arrived.jpg'])
})

describe('photos that were sent, or whose draft was deleted', () => {
  // The three files share the 13-digit time in their names. The search goes by this time, so a
  // draft that names only the first file keeps its layer and thumbnail, too.
  const photo = (time: number) => [
    `_doc/${time}_a1.jpg`,
    `_doc/fore_${time}_a10.png`,
    `_doc/thumbnails/${time}_a10.jpg`,
  ]
  // Twice the age of 24 hours from which photos may be deleted. The offsets in ms give each photo
  // its own time; with equal times, one needed photo would protect the others.
  const old = Date.now() - 48 * 3600 * 1000
  const [unneeded, drafted, recorded, held] = [0, 1, 2, 3].map((ms) => photo(old + ms)) as [
    string[],
    string[],
    string[],
    string[],
  ]
  /** Gallery pictures: the draft of the first one was deleted, a draft still names the second one. */
  const [chosen, draftedToo] = [old + 8, old + 9].map((time) => `_downloads/ImageSoure/${time}_g.png`) as [
    string,
    string,
  ]
  /** Files that nothing names any more: a photo deleted from the album, and a video whose form was given up. */
  const gone = [`_doc/photos/${old}_b.jpg`, `_doc/photos/thumbnails/${old}_b.jpg`, `_doc/videos/${old}_b.mp4`]
  const [ofAlbum, filmed] = [`_doc/photos/${old + 5}_b.jpg`, `_doc/videos/${old + 6}_b.mp4`]
  // These stay for different reasons: the first three are too new, the next two are named by
  // tables, and the log has no time in its name.
  const others = [...photo(Date.now()), ofAlbum, filmed, '_doc/debug.log']

  beforeEach(async () => {
    files = new Set(
      [unneeded, drafted, recorded, held, others, gone, chosen, thumbnailPathOf(chosen), draftedToo].flat(),
    )
    shell.files.list = (folder) => Promise.resolve([...files].filter((path) => path.startsWith(folder)))
    await DBUtils.saveRecords('t_local_check', 'saveLocalTime', {
      saveLocalTime: 1,
      pics: [{ source: drafted[0] }, { source: draftedToo }],
    })
    await DBUtils.saveRecords('t_photos', 'CreateTime', { CreateTime: 1, source: ofAlbum })
    // The search for picture names doesn't match ".mp4". This video is kept only because the table
    // belongs to the unsent work, whose file paths are read separately.
    await DBUtils.saveRecords('t_local_station', 'saveLocalTime', {
      saveLocalTime: 1,
      ConstructionList: [{ ImgList: [{ category: 'video', source: filmed }] }],
    })
    // Names a server address, not a file. The photo is kept by way of its registration as the copy
    // of "site/open.jpg"; no row names "site/gone.jpg", so that copy may go.
    await DBUtils.saveRecords('t_problem', 'ID', { ID: 'open', pics: ['site/open.jpg'] })
    for (const [path, address] of [
      [recorded[0], 'site/open.jpg'],
      [unneeded[0], 'site/gone.jpg'],
    ]) {
      await NativeUtil.saveImageSource(path!, address, false)
    }
    memoryPhone.storage.set('HELD_PHOTOS', JSON.stringify([{ source: held[0] }]))
  })

  it('are deleted once no draft, queue or record needs them, with the rows that registered them', async () => {
    await deleteUnneededPhotos()
    expect([...files]).toEqual([drafted, recorded, held, others, draftedToo].flat())
    expect((await NativeUtil.findImageSource(['site/open.jpg', 'site/gone.jpg'])).map(({ path }) => path)).toEqual([
      recorded[0],
    ])
  })

  it('are looked for only once a day from the workbench', async () => {
    await deleteUnneededPhotosOnceADay()
    expect(files).not.toContain(unneeded[0])
    // Puts the deleted file back. It is as unneeded as before, so only the stored time of the last
    // search can save it.
    files.add(unneeded[0]!)
    await deleteUnneededPhotosOnceADay()
    expect(files).toContain(unneeded[0])
  })

  it('stay while a form is open, since it may need them', async () => {
    // The search stops before it stores its time, so a search put off by an open form doesn't use
    // up the one for that day.
    memoryPhone.create({ id: 'form', address: '_www/application/index.html#/checkProblemAdd' })
    await deleteUnneededPhotos()
    expect(files).toContain(unneeded[0])
  })
})
