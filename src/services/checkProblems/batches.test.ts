import { AxiosError } from 'axios'
import { expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { http, installRequestLayer } from '@/app/request'
import { DBUtils } from '@/db'
import { CheckBatchService } from './batches'
import type { CheckBatch } from './records'

it.each([
  ['closed', true],
  ['still open', false],
])('when the response to closing a batch is lost, the server is asked: %s', async (_, IsClosed) => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  const batch = { CheckBatchID: '1', ProID: 'a' } as CheckBatch
  http.defaults.adapter = (config) => {
    if (config.url!.includes('Close')) return Promise.reject(new AxiosError('cut', AxiosError.ERR_NETWORK, config))
    const data = new Blob([JSON.stringify({ State: 1, PostContent: [{ ...batch, IsClosed }] })])
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
  await CheckBatchService.storeBatch(batch)
  const hasClosed = await CheckBatchService.CloseCheckBatch('1').then(
    () => true,
    () => false,
  )
  expect([hasClosed, (await CheckBatchService.storedBatch('1')) === undefined]).toEqual([IsClosed, IsClosed])
})
