/*
 * Mounts the dialog with a parent that keeps its `modelValue`, as a page would, and checks which
 * taps close it. The drawing can't be found, so the dialog offers a button to try again.
 */
import { expect, it, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import CameraPosition from './CameraPosition.vue'
import type { CameraPlaceOnDrawing } from './position'

it('a retry for the drawing leaves the dialog open, and a tap beside the button closes it', async () => {
  memoryPhone.reset()
  // An empty address means that no drawing was found, which brings up the button.
  const findPicture = vi.spyOn(NativeUtil, 'bindImageSoure').mockResolvedValue('')
  const place = ref<CameraPlaceOnDrawing | null>({ drawing: 'floor.png', mark: { left: 10, top: 20 } })
  const root = document.createElement('div')
  const app = createApp(() =>
    h(CameraPosition, {
      modelValue: place.value,
      'onUpdate:modelValue': (next: CameraPlaceOnDrawing | null) => {
        place.value = next
      },
    }),
  )
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  const button = await vi.waitFor(() => {
    // The component isn't registered here, so Vue renders it as an element with this tag name.
    const found = root.querySelector<HTMLElement>('van-button')
    expect(found).not.toBeNull()
    return found!
  })
  button.click()
  // Two searches are the one on opening and the retry. The place must still be set, as the tap on
  // the button mustn't count as one on the dialog around it.
  expect([findPicture.mock.calls.length, place.value]).toEqual([2, expect.anything()])
  root.querySelector<HTMLElement>('[role=dialog]')!.click()
  expect(place.value).toBeNull()
  app.unmount()
})
