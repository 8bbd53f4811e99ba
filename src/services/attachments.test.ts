import { afterEach, expect, it, vi } from 'vitest'
import { REQUEST_URL } from '@/config/requestUrl'
import { GetCommonFileItemList } from './attachments'

const { post } = vi.hoisted(() => ({ post: vi.fn<(key: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

afterEach(() => {
  delete REQUEST_URL.GetCommonFileItemList
})

it.each([
  ['by their own action', 'files', 'GetCommonFileItemList'],
  ['with its approval where the installation has no such action', undefined, 'WorkFlowGetCommonInfos'],
])("a document's files are read %s", async (_, address, action) => {
  const files = [{ FileName: '图纸' }]
  REQUEST_URL.GetCommonFileItemList = address
  post.mockImplementation((key) =>
    Promise.resolve({ PostContent: key === 'GetCommonFileItemList' ? files : { FileItemList: files } }),
  )
  expect(await GetCommonFileItemList('document')).toEqual(files)
  expect(post).toHaveBeenLastCalledWith(action, expect.anything())
})
