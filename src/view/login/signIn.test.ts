import { AxiosError } from 'axios'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { closePagesOfEarlierLogin, findCredentialsMistake, signIn } from './signIn'

const server = vi.hoisted(() => vi.fn<(fields: { PostContent: Record<string, unknown> }) => unknown>())
const storage = vi.hoisted(() => vi.fn<(fields: object) => unknown>())
const clearing = vi.hoisted(() => ({ clearAllCache: vi.fn(), countUnsentWork: vi.fn(() => Promise.resolve(0)) }))
const showDialog = vi.hoisted(() => vi.fn(() => Promise.resolve(1)))

vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: async (key: string, fields: { PostContent: Record<string, unknown> }) =>
    key === 'getAliOSSAuth' ? storage(fields) : server(fields),
  readLoginDeviceFields: () => Promise.resolve({ ClientID: 'client-1' }),
}))
vi.mock('@/services/clearing', () => clearing)
const readAlbumPhotos = vi.hoisted(() => vi.fn((): Promise<object[]> => Promise.resolve([])))
vi.mock('@/services/album', () => ({ readAlbumPhotos }))
const moveUnsavedPhotosToAlbum = vi.hoisted(() => vi.fn(() => Promise.resolve(0)))
vi.mock('@/native/photos/album', async (original) => ({ ...(await original<object>()), moveUnsavedPhotosToAlbum }))
vi.mock('@/native/ui', () => ({ NativeUI: { showDialog } }))
vi.mock('@/utils/debugLog', async (original) => ({ ...(await original<object>()), logHandledError: vi.fn() }))

const credentials = { account: '13812345678', password: 'secret' }
const user = (ID: string, ...codes: string[]) => ({
  ID,
  UserName: `user ${ID}`,
  OrgModel: { OrgType: 3 },
  AuthList: codes.map((AuthorityCode) => ({ AuthorityCode })),
})
const accept = (record: object) =>
  server.mockReturnValue({ State: 1, Msg: 'token', Callback: 'ens', PostContent: record })
const stored = (key: string) => JSON.parse(memoryPhone.storage.get(key) ?? 'null') as unknown
const store = (key: string, value: unknown) => memoryPhone.storage.set(key, JSON.stringify(value))
const clear = (status: number) => clearing.clearAllCache.mockImplementation((callback) => callback({ status }))

beforeEach(() => {
  memoryPhone.reset()
  vi.clearAllMocks()
  showDialog.mockResolvedValue(1)
  clear(0)
  accept(user('new', '8001', '800101'))
  storage.mockReturnValue({ PostContent: { AccessKeyId: 'key' } })
})

describe('before anything is sent', () => {
  it.each([
    ['wifi', '', 'x', '请输入手机号码'],
    ['wifi', '12812345678', 'x', '手机号码 格式不正确'],
    ['wifi', '13812345678', '', '请输入密码'],
    ['wifi', '13812345678', 'x', null],
    ['none', '', '', '当前无可用网络'],
  ] as const)(
    'network "%s", account "%s" and password "%s" lead to the message: %s',
    async (connection, account, password, mistake) => {
      memoryPhone.connection = connection
      const { watchNetworkState } = await import('@/app/events')
      watchNetworkState()
      expect(findCredentialsMistake({ account, password })).toBe(mistake)
    },
  )
})

describe('signing in', () => {
  it('stores all values of the login in one step', async () => {
    const setAll = vi.spyOn(memoryPhone.storage, 'setAll')
    expect(await signIn(credentials)).toEqual({ kind: 'entered' })
    expect(setAll).toHaveBeenCalledOnce()
    expect(['loginPhoneNum', 'userENS', 'UserToken'].map(stored)).toEqual(['13812345678', 'ens', 'token'])
    expect(stored('UserInfo')).toMatchObject({ ID: 'new', permission: { home: true, report: false } })
    expect(stored('AliOSS')).toMatchObject({ response: { AccessKeyId: 'key' } })
    expect(storage).toHaveBeenCalledWith({ PostContent: 'public', Token: 'token' })
  })

  it('downloads the head picture after storing the login, and enters even if that fails', async () => {
    storage.mockReturnValue({ PostContent: { OssUrl: 'https://files.test/' } })
    accept({ ...user('new', '8001'), HeadImg: 'UploadFiles/head.jpg' })
    const download = vi
      .spyOn(shell.transfers, 'download')
      .mockImplementation(() => Promise.resolve(stored('UserToken') ? 404 : 0))
    expect(await signIn(credentials)).toEqual({ kind: 'entered' })
    expect(download.mock.calls[0]?.[0]).toBe('https://files.test/UploadFiles/head.jpg')
    expect(await download.mock.results[0]?.value).toBe(404)
  })

  it('returns the organisations of the account, and sends the one that the user has chosen', async () => {
    const organisations = [
      { ID: 'a', Name: '甲' },
      { ID: 'b', Name: '乙' },
    ]
    server.mockReturnValueOnce({ State: 1, PostContent: null, Callback: organisations })
    expect(await signIn(credentials)).toEqual({ kind: 'organisations', organisations })
    await signIn({ ...credentials, organisation: 'b' })
    expect(server.mock.calls.map(([{ PostContent }]) => PostContent.TopOrgID)).toEqual([undefined, 'b'])
  })

  it('refuses a user without the right to sign in, and stores only his phone number', async () => {
    store('UserInfo', user('old'))
    store('UserToken', 'earlier')
    accept(user('new', '800101'))
    expect(await signIn(credentials)).toMatchObject({ kind: 'failed' })
    expect(memoryPhone.toasts).toEqual(['无登录权限'])
    expect(['loginPhoneNum', 'UserToken'].map(stored)).toEqual(['13812345678', null])
    expect(stored('UserInfo')).toMatchObject({ ID: 'old' })
    expect(clearing.clearAllCache).not.toHaveBeenCalled()
  })

  it.each([
    ['a response with neither user nor organisations', () => ({ State: 1, PostContent: null }), []],
    [
      'a lost connection',
      () => {
        throw new AxiosError('Network Error')
      },
      [],
    ],
    [
      'a wrong password',
      () => {
        throw { data: { State: 9 } }
      },
      [],
    ],
    [
      'a web page instead of a response',
      () => {
        throw { status: 200, data: '<html>', config: {} }
      },
      ['网络错误，请检查网络连接'],
    ],
    [
      'a full phone',
      () => {
        throw new Error('QuotaExceeded')
      },
      ['手机存储读写失败，请清理空间后再试'],
    ],
  ])(
    'stores nothing after %s, and shows only errors that the request layer has not shown',
    async (_case, answer, toasts) => {
      server.mockImplementation(answer)
      expect(await signIn(credentials)).toEqual({ kind: 'failed' })
      expect(memoryPhone.toasts).toEqual(toasts)
      expect(memoryPhone.storage.keys()).toEqual([])
    },
  )
})

describe('the work of an earlier user', () => {
  const cut = (record: object) => JSON.stringify(record).slice(0, 30)

  it.each([
    ['nobody', 'null'],
    ['the same user', JSON.stringify(user('new'))],
    ['the same user, whose record is damaged', cut(user('new'))],
  ])('is kept without a question if the last user was %s', async (_case, earlier) => {
    memoryPhone.storage.set('UserInfo', earlier)
    expect(await signIn(credentials)).toEqual({ kind: 'entered' })
    expect(showDialog).not.toHaveBeenCalled()
    expect(clearing.clearAllCache).not.toHaveBeenCalled()
  })

  it.each([
    [7, 0, '有 7 项工作没有上传。'],
    [0, 3, '相册中有 3 张照片。'],
    [7, 3, '有 7 项工作没有上传，相册中有 3 张照片。'],
    [0, 0, '的工作已全部上传。'],
  ])(
    'is deleted before another user enters, after a question that names %i records and %i photos',
    async (records, photos, loss) => {
      store('UserInfo', user('old'))
      clearing.countUnsentWork.mockResolvedValueOnce(records)
      readAlbumPhotos.mockResolvedValueOnce(Array.from({ length: photos }, () => ({})))
      clearing.clearAllCache.mockImplementation((callback: (outcome: object) => void, photos: boolean) => {
        expect(stored('UserToken')).toBeNull()
        callback({ status: photos ? 0 : 100 })
      })
      expect(await signIn(credentials)).toEqual({ kind: 'entered' })
      expect(showDialog).toHaveBeenCalledWith('更换用户', expect.stringContaining(loss), [
        '取消',
        { text: '删除并登录', tone: 'loses' },
      ])
    },
  )

  it('includes photos of forms that were open when the login of the earlier user ended', async () => {
    store('UserInfo', user('old'))
    moveUnsavedPhotosToAlbum.mockImplementationOnce(() => {
      readAlbumPhotos.mockResolvedValueOnce([{}])
      return Promise.resolve(1)
    })
    await signIn(credentials)
    expect(showDialog).toHaveBeenCalledWith('更换用户', expect.stringContaining('相册中有 1 张照片'), expect.anything())
  })

  it('is deleted only after a question if a damaged record hides whose work it is', async () => {
    memoryPhone.storage.set('UserInfo', cut(user('old')))
    clearing.countUnsentWork.mockResolvedValueOnce(7)
    showDialog.mockResolvedValueOnce(0)
    expect(await signIn(credentials)).toEqual({ kind: 'declined' })
    expect(showDialog).toHaveBeenCalledWith('更换用户', expect.stringContaining('上一位用户有 7 项'), expect.anything())
    expect(clearing.clearAllCache).not.toHaveBeenCalled()
  })

  it.each([
    [
      'the object storage refuses',
      () =>
        storage.mockImplementation(() => {
          throw { data: { State: 2 } }
        }),
      'failed',
    ],
    ['the question is declined', () => showDialog.mockResolvedValue(-1), 'declined'],
    ['the clearing fails', () => clear(100), 'failed'],
    [
      'the unsent work can not be counted',
      () => clearing.countUnsentWork.mockRejectedValueOnce(new Error('disk')),
      'failed',
    ],
  ])('is kept, and another user can not enter, when %s', async (_case, arrange, kind) => {
    store('UserInfo', user('old'))
    arrange()
    expect(await signIn(credentials)).toMatchObject({ kind })
    expect(stored('UserToken')).toBeNull()
    expect(stored('UserInfo')).toMatchObject({ ID: 'old' })
  })
})

it('the login page closes the pages of the earlier login, but not the launcher', () => {
  const ids = ['_www/index.html', '_www/application/index.html#/index', '_www/UILiber/dialog.html'].map(
    (address, index) => {
      const view = memoryPhone.create({ id: `view${index}`, address })
      view.opener = null
      return view
    },
  )
  memoryPhone.current.address = '_www/application/index.html#/login'
  closePagesOfEarlierLogin()
  expect(ids.map(({ closed }) => closed)).toEqual([false, true, true])
})
