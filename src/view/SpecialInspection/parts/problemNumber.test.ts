/*
 * Checks the sum of stored drafts and server counts per check item, using a real request layer
 * over a fixed response and an in-memory database. The leaves are changed in place, so the test
 * reads the numbers from the objects it passed in.
 */
import { expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { EventUtil } from '@/app/events'
import { http, installRequestLayer } from '@/app/request'
import { DBUtils } from '@/db'
import type { CheckItemNode } from '@/services/specialInspection'
import { useItemProblemCounts } from './problemNumber'

const leaf = (InspectionCheckItemID: string) =>
  ({ obj: { InspectionCheckItemID }, children: [] }) as unknown as CheckItemNode

it.each([
  [
    [
      { CheckItemID: 'a', Count: 2 },
      { CheckItemID: 'b', Count: 1 },
    ],
    [3, 1, 0],
  ],
  [null, [1, 0, 0]],
])('the problems of an item are its drafts plus the count in the response %j', async (PostContent, numbers) => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  // This one draft adds 1 to 'a': with the server's 2 that makes 3, and with a null response it
  // stays 1. Item 'c' is in neither source and gets 0.
  await DBUtils.saveRecords('t_local_check', 'saveLocalTime', [
    { saveLocalTime: '1', CheckBatchID: 'batch', CheckItemID: 'a' },
  ])
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  http.defaults.adapter = (config) =>
    Promise.resolve({
      data: JSON.stringify({ State: 1, PostContent }),
      status: 200,
      statusText: '',
      headers: {},
      config,
    })
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const leaves = ['a', 'b', 'c'].map(leaf)
  await useItemProblemCounts('batch', { part: leaves }).getProblemNumber()
  expect(leaves.map(({ ProblemNumber }) => ProblemNumber)).toEqual(numbers)
})
