import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp, h, nextTick } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import TilePicture from '../PicAdd/TilePicture.vue'
import PictureSlide from './PictureSlide.vue'

const [KNOWN, UNKNOWN] = ['known', 'unknown'].map((name) => `https://server.test/${name}.jpg`) as [string, string]
const COPY = '_downloads/ImageSource/a.jpg'

let app: App
beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  Object.assign(shell.files, {
    exists: (path: string) => Promise.resolve(path === COPY),
    read: () => Promise.resolve(null),
  })
  await DBUtils.openDatabase('zelmora', '')
  await NativeUtil.saveImageSource(COPY, KNOWN)
})
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
})

function show(address: string) {
  const place = { index: 0, room: { width: 390, height: 800 }, minScale: 1, maxScale: 5 }
  app = createApp({ render: () => h(PictureSlide, { ...place, layers: [address] }) })
  app.config.warnHandler = () => undefined
  app.mount(document.body.appendChild(document.createElement('div')))
  return () => document.querySelector('img')!
}

it.each([
  ['is shown from the phone that has it', KNOWN, `/${COPY}`, false],
  ['can be asked for again', UNKNOWN, UNKNOWN, true],
])("a picture that doesn't come %s", async (_name, address, source, isFailed) => {
  const picture = show(address)
  picture().dispatchEvent(new Event('error'))
  await vi.waitFor(() => expect(document.querySelector('button') !== null).toBe(isFailed))
  await vi.waitFor(() => expect(picture().getAttribute('src')).toBe(source))
})

it('so is its tile', async () => {
  app = createApp({ render: () => h(TilePicture, { sources: [UNKNOWN, KNOWN] }) })
  app.config.warnHandler = () => undefined
  app.mount(document.body.appendChild(document.createElement('div')))
  for (const address of [UNKNOWN, KNOWN]) {
    const picture = document.querySelector('img')!
    expect(picture.getAttribute('src')).toBe(address)
    picture.dispatchEvent(new Event('error'))
    await nextTick()
  }
  await vi.waitFor(() => expect(document.querySelector('img')?.getAttribute('src')).toBe(`/${COPY}`))
})

it('a picture that takes long is shown from the phone that has it', async () => {
  const picture = show(KNOWN)
  await nextTick()
  expect(picture().getAttribute('src')).toBe(KNOWN)
  await vi.waitFor(() => expect(picture().getAttribute('src')).toBe(`/${COPY}`))
})
