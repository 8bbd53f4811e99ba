import { expect, it, onTestFinished } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import PictureSlide from './PictureSlide.vue'

it('a picture that has failed to load can be loaded again', async () => {
  const place = { index: 0, room: { width: 390, height: 800 }, minScale: 1, maxScale: 5 }
  const app = createApp({ render: () => h(PictureSlide, { ...place, layers: ['a.jpg'] }) })
  app.config.warnHandler = () => undefined
  const root = document.createElement('div')
  app.mount(root)
  onTestFinished(() => app.unmount())
  const picture = root.querySelector('img')!
  picture.dispatchEvent(new Event('error'))
  await nextTick()
  root.querySelector('button')!.click()
  await nextTick()
  expect(root.querySelector('button')).toBeNull()
  expect(root.querySelector('img')).not.toBe(picture)
})
