import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useAssignment } from './assignment'

vi.mock('vue-router', () => ({ useRoute: () => ({ path: '/assignProblem', query: { session: 'ticked', pid: 'p' } }) }))

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
})

async function openFor(problem: string) {
  NativeUtil.session('ticked', [problem])
  const scope = effectScope()
  const { form } = scope.run(useAssignment)!
  await vi.waitUntil(() => form.ready)
  return { form, scope }
}

it('what was chosen for one problem when the phone stopped is not offered for another', async () => {
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const { form, scope } = await openFor('wall')
  form.values.RetestName = '高建军'
  await vi.waitUntil(async () => (await DBUtils.sql.select('t_local_entry').catch(() => [])).length)
  scope.stop()

  const other = await openFor('window')
  const same = await openFor('wall')
  await vi.waitUntil(() => same.form.values.RetestName)
  expect(other.form.values).toMatchObject({ CheckProblemIDList: ['window'], RetestName: '' })
  expect(ask).toHaveBeenCalledOnce()
})
