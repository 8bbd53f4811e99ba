import { expect, it } from 'vitest'
import { shell } from '@shell'
import { DBUtils } from '@/db'
import { noteGroupOfUnsentWork } from '@/sync/otherGroups'
import { deleteUnsentRecordWithPhotos } from '@/sync/waiting'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { findSyncTroubles, withoutSolvedTroubles } from './troubles'

it('lists failed records with the page that can correct them, and joins steps that failed for the same reason', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const refused = { saveLocalTime: 'r', CheckProblemID: 'p', label: '已整改', refusal: '问题已关闭' }
  await DBUtils.sql.create('t_local_refused_tracking', Object.keys(refused), refused)
  const verdict = { saveLocalTime: 'v', IsPass: true }
  await DBUtils.sql.create('t_local_acceptance', Object.keys(verdict), verdict)
  const record = (table: string, row: { saveLocalTime: string; missionStatus?: number }) => ({
    label: table,
    reason: '',
    table,
    row,
  })

  const troubles = await findSyncTroubles([
    { name: '同步楼栋', reason: '网络中断' },
    { name: '同步楼层', reason: '网络中断' },
    // Adds nothing to the result: the refused record has left its queue, and is listed from the table of refused ones.
    { name: '上传问题跟踪记录', reason: '', records: [{ label: '已整改', reason: '问题已关闭' }] },
    {
      name: '上传形象进度',
      reason: '',
      records: [record('t_local_Progress', { saveLocalTime: 's', missionStatus: 200 })],
    },
    { name: '上传工序', reason: '', records: [record('t_local_acceptance', verdict)] },
  ])
  expect(troubles.map(({ title, page }) => [title, page?.route, page?.query])).toEqual([
    ['已整改', 'checkProblemDetail', { id: 'p', entry: 'r' }],
    ['t_local_Progress', 'draftList', { only: 'getProgressDraft', saveLocalTime: 's', missionStatus: 200 }],
    ['t_local_acceptance', undefined, undefined],
    ['同步楼栋、同步楼层', undefined, undefined],
  ])

  const { table, key } = troubles[2]!.record!
  await deleteUnsentRecordWithPhotos(table, key)
  expect((await withoutSolvedTroubles(troubles)).map(({ title }) => title)).toEqual(['已整改', '同步楼栋、同步楼层'])
})

it.each([
  ['a problem in a home', 't_local_refused_customer_tracking', ['_doc/1.jpg', '_doc/2.jpg']],
  ['a problem on site', 't_local_refused_tracking', [{ source: '_doc/1.jpg' }, { source: '_doc/2.jpg' }]],
])('counts the photos of a refused reply about %s', async (_, table, pics) => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  await DBUtils.saveRecords(table, 'saveLocalTime', { saveLocalTime: 'r', label: '已整改', refusal: '已处理', pics })
  expect((await findSyncTroubles([])).map(({ record }) => record!.photos)).toEqual([2])
})

it('offers no page for a record of another group until its user signs in for that group', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const table = 't_local_refused_tracking'
  await DBUtils.saveRecords(table, 'saveLocalTime', { saveLocalTime: 'r', label: '已整改', refusal: '已处理' })
  const signIn = (TopOrgID: string) => memoryPhone.storage.set('UserInfo', JSON.stringify({ OrgModel: { TopOrgID } }))
  signIn('a')
  await noteGroupOfUnsentWork([table])
  signIn('b')
  const [trouble] = await findSyncTroubles([])
  expect(trouble).toMatchObject({ title: '已整改', reason: expect.stringContaining('另一家公司') as string })
  expect(trouble!.page).toBeUndefined()
  signIn('a')
  expect((await findSyncTroubles([]))[0]!.page).toBeDefined()
})
