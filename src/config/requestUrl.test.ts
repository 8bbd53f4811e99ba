/*
 * Loads `requestUrl` with the settings of a made-up installation and checks the addresses that it
 * builds. The module reads `shell.settings` once, while loading, so the settings are replaced
 * first and the module is imported afterwards.
 */
import { expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { endpoints } from './endpoints'

/**
 * Keeps the real method, bound to its object. The mock calls it, and would call itself endlessly
 * through `memoryPhone.connect`.
 */
const connect = memoryPhone.connect.bind(memoryPhone)
vi.spyOn(memoryPhone, 'connect').mockImplementation(() => ({
  ...connect(),
  settings: {
    server: 'https://site.test',
    officeViewer: null,
    endpoints: { AnnouncementList: 'Announcement/List', GetCommonFileItemList: 'https://files.test/list' },
  },
}))
/**
 * A static import would run before the mock above is in place.
 */
const { REQUEST_URL } = await import('./requestUrl')

it.each([
  ['login', 'https://site.test/MORV.Api.Login/Account/VENAPPLogin'],
  ['EngineeringFoundationPitGetList', 'https://site.test/MORV.Api.Admin/Engineering/FoundationPit/GetList'],
  ['GetParameter', 'https://site.test/MORV.Api.Admin/ParameterSettings/GetParameter'],
  ['GetParameterList', 'https://site.test/MORV.Api.Admin/ParameterSettings/GetParameter'],
  ['FileUpload', 'https://site.test/MORV.Api.File/File/Upload'],
  ['CourseGet', 'https://site.test/MORV.Api.Admin.Course/Course/Get'],
  ['AnnouncementList', 'https://site.test/MORV.Api.Admin/Announcement/List'],
  ['GetCommonFileItemList', 'https://files.test/list'],
  ['appDownloadConfig', 'https://site.test/appDownload/appDownloadConfig2.json'],
] as const)('knows the address of %s', (key, address) => {
  expect([REQUEST_URL.get(key), REQUEST_URL[key]]).toEqual([address, address])
})

it('no two actions have the same key', () => {
  const keys = Object.values(endpoints).flatMap((controllers) =>
    Object.values(controllers).flatMap((actions) => Object.keys(actions)),
  )
  // `indexOf` gives the first place of a key, so what stays are the repetitions.
  expect(keys.filter((key, place) => keys.indexOf(key) !== place)).toEqual([])
})

// Every plain object inherits `toString`, so this also shows that `get` doesn't look keys up in an
// object.
it('an unknown key throws in development, and returns undefined in a finished build', () => {
  expect(() => REQUEST_URL.get('toString')).toThrow('[toString]接口未定义')
  vi.stubEnv('DEV', false)
  expect(REQUEST_URL.get('toString')).toBeUndefined()
})
