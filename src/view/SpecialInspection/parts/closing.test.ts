import { AxiosError } from 'axios'
import { expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { http, installRequestLayer } from '@/app/request'
import { DBUtils } from '@/db'
import { NativeUI } from '@/native/ui'
import {
  storeInspectionBatch,
  readStoredInspectionBatch,
  type StoredInspectionBatch,
} from '@/services/specialInspection'
import { confirmAndCloseInspectionBatch } from './closing'

it.each([
  ['is closed', true, '关闭成功！'],
  ['stays open', false, '关闭失败！'],
])('after a lost response the user is told that the batch %s', async (_name, IsClosed, said) => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const InspectionBatchModel = {
    InspectionBatchID: '1',
    InspectionBatchName: '巡检',
    IsClosed,
  } as unknown as StoredInspectionBatch
  http.defaults.adapter = (config) => {
    if (config.url!.endsWith('/Close')) return Promise.reject(new AxiosError('cut', AxiosError.ERR_NETWORK, config))
    const data = new Blob([JSON.stringify({ State: 1, PostContent: [{ InspectionBatchModel }] })])
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
  await storeInspectionBatch({ ...InspectionBatchModel, IsClosed: false })
  expect(await confirmAndCloseInspectionBatch('1')).toBe(IsClosed)
  expect([memoryPhone.toasts.at(-1), (await readStoredInspectionBatch('1')) === undefined]).toEqual([said, IsClosed])
})
