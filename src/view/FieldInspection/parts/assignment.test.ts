import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { ProblemRecordService } from '@/services/checkProblems'
import { useAssignment } from './assignment'

const query = vi.hoisted(() => ({ session: 'ticked', pid: 'p', oid: 'o' }))
vi.mock('vue-router', () => ({ useRoute: () => ({ path: '/assignProblem', query }) }))

beforeEach(async () => {
  memoryPhone.reset()
  query.pid = 'p'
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

it.each([
  ['goes to the same people', 'p', ['gao', 'li']],
  ['goes to nobody who works elsewhere', 'other', ['', '']],
])('the next problem %s', async (_, pid, people) => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  vi.spyOn(ProblemRecordService, 'AssignCCheckProblem').mockResolvedValue(undefined as never)
  const chosen = { RectificationOrgID: 'firm', RectificationID: 'gao', RectificationName: '高建军', RetestID: 'li' }
  const first = await openFor('wall')
  Object.assign(first.form.values, chosen, { RetestName: '李伟' })
  await first.form.submit()
  first.scope.stop()
  query.pid = pid
  const { form } = await openFor('window')
  expect([form.values.RectificationID, form.values.RetestID]).toEqual(people)
})

it('whoever has left the project re-inspects no more of its problems', async () => {
  const last = { RectificationID: 'gao', RetestID: 'li', RetestName: '李伟' }
  NativeUtil.storage('LAST_ASSIGN_PROBLEM_DATA', { p: last })
  const somebody = { ParticipantsID: 'a', AccountID: 'gao', ProID: 'p' }
  const elsewhere = { ParticipantsID: 'b', AccountID: 'li', ProID: 'other' }
  await DBUtils.saveRecords('t_participants', 'ParticipantsID', [somebody, elsewhere])
  const { form } = await openFor('wall')
  expect([form.values.RectificationID, form.values.RetestID, form.values.RetestName]).toEqual(['gao', '', ''])
})
