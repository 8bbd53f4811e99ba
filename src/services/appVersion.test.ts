import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { NativeUI } from '@/native/ui'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { installUpdate } from './appVersion'

const release = (pagePath: string) => ({ lastVersionStr: '4.0', pagePath })
const openOutside = vi.fn()

beforeEach(() => {
  memoryPhone.reset()
  openOutside.mockReset()
  Object.assign(shell, { openOutside, updateApplication: () => Promise.resolve(false) })
})

it.each([
  ['Android', 'app/site.apk', 'https://server.test/app/site.apk'],
  ['Android', 'https://files.test/site.apk', 'https://files.test/site.apk'],
  ['iOS', '/app/site.plist', 'itms-services://?action=download-manifest&url=https://server.test/app/site.plist'],
  [
    'iOS',
    'app/manifest?id=1&v=2',
    'itms-services://?action=download-manifest&url=https://server.test/app/manifest?id=1%26v=2',
  ],
  ['iOS', 'https://shop.test/lumeda', 'https://shop.test/lumeda'],
] as const)('on %s, the package at %s opens %s', async (name, path, address) => {
  shell.device.os.name = name
  await installUpdate({ ANDROID: release(path), IOS: release(path) })
  expect(openOutside).toHaveBeenCalledExactlyOnceWith(address)
})

it('downloads no package when the phone updates the application itself, and locks the screen until the restart', async () => {
  NativeUI.showWaiting('正在检查版本')
  shell.updateApplication = () => {
    const layers = memoryPhone.views.filter(({ layer }) => layer)
    expect(layers.map(({ extras }) => extras.clickClose)).toEqual([false])
    return Promise.resolve(true)
  }
  await installUpdate({ ANDROID: release('site.apk'), IOS: release('site.apk') })
  expect(openOutside).not.toHaveBeenCalled()
})
