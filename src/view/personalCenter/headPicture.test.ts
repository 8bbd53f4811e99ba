import { beforeEach, expect, it, vi } from 'vitest'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useOwnHeadPicture } from './headPicture'

const UpdateAccount = vi.hoisted(() => vi.fn())
vi.mock('@/services/account', () => ({ UpdateAccount }))
vi.mock('@/native/ui', () => ({ NativeUI: { showWaiting: () => ({ close: () => Promise.resolve() }) } }))
vi.mock('@/utils/debugLog', async (original) => ({ ...(await original<object>()), logHandledError: vi.fn() }))

const picture = { target: '_downloads/new.jpg' } as Awaited<ReturnType<typeof NativeUtil.OpenAlbum>>[number]

beforeEach(() => {
  memoryPhone.reset()
  NativeUtil.storage('UserInfo', { UserName: '周敏', HeadImg: 'old.jpg' })
  vi.spyOn(NativeUtil, 'OpenAlbum').mockResolvedValue([picture])
  vi.spyOn(NativeUtil, 'saveImageSource').mockRejectedValue(new Error('full'))
  vi.spyOn(NativeUtil, 'bindImageSoure').mockImplementation((_record, _field, key) => Promise.resolve(`/${key}`))
  vi.spyOn(NativeUtil, 'upload').mockResolvedValue({
    State: 1,
    Msg: '',
    PostContent: [{ Address: 'new.jpg', FileName: 'new.jpg', FileType: '.jpg' }],
  })
})

it.each([
  ['the server has accepted the new one', () => Promise.resolve(), 'new.jpg', '替换头像成功'],
  ['the server has refused the new one', () => Promise.reject(new Error()), 'old.jpg', '替换头像失败'],
])('after a restart the right head picture is shown if %s', async (_case, answer, HeadImg, toast) => {
  UpdateAccount.mockImplementation(answer)
  await useOwnHeadPicture().replace()
  expect(memoryPhone.toasts).toEqual([toast])
  expect(NativeUtil.storage('UserInfo')).toEqual({ UserName: '周敏', HeadImg })
  const { headUrl, refresh } = useOwnHeadPicture()
  await refresh()
  expect(headUrl.value).toBe(`/${HeadImg}`)
})
