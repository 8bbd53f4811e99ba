import { shell } from '@shell'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUI } from '@/native/ui'
import { createLocalRecordStore } from '@/sync/localRecords'
import { ChangedByOthersError } from '@/sync/seen'
import { useForm } from './form'
import { createLocalRecordDraftOptions } from './keptRecord'

it.each([
  ['got no response', new Error('cut'), '门打不开，已拍照'],
  ['was refused', { data: { State: 2, Msg: '批次已关闭' } }, '门打不开'],
  [
    'was held back because of another user',
    new ChangedByOthersError({ id: '1', kind: { text: '关闭' }, CreateTime: '' }),
    '门打不开',
  ],
])('leaving a draft without its changes restores the right version after sending %s', async (_, failure, text) => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const drafts = createLocalRecordStore<{ saveLocalTime: string; text: string; missionStatus?: number }>(
    't_local_draft',
  )
  await drafts.save({ saveLocalTime: 'd', text: '门打不开', missionStatus: 200 })
  const kept = createLocalRecordDraftOptions(drafts, (values: { text: string }) => ({
    ...values,
    saveLocalTime: 'd',
    missionStatus: 0,
  }))
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const form = scope.run(() =>
    useForm({
      values: { text: '' },
      loadRecord: async () => ({ text: (await kept.open('d')).text }),
      send: () => Promise.reject(failure as Error),
      draft: { ...kept.draft, onLeave: 'ask' },
    }),
  )!
  await vi.waitUntil(() => form.ready)
  form.values.text = '门打不开，已拍照'
  await form.submit()
  expect(await drafts.read('d')).toMatchObject({ text: '门打不开，已拍照', missionStatus: 0 })

  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  pressBack()
  await vi.waitFor(async () => expect(await drafts.read('d')).toEqual({ saveLocalTime: 'd', text, missionStatus: 200 }))
})
