import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { ProblemRecordService } from '@/services/checkProblems'
import { useDailyProblemAssignmentForm } from './assignment'

const query = vi.hoisted(() => ({ session: 'ticked', pid: 'p', oid: 'o' }))
vi.mock('vue-router', () => ({ useRoute: () => ({ path: '/assignProblem', query }) }))

beforeEach(() => {
  memoryPhone.reset()
  query.pid = 'p'
})

async function openFor(problem: string) {
  NativeUtil.session('ticked', [problem])
  const scope = effectScope()
  const { form } = scope.run(useDailyProblemAssignmentForm)!
  await vi.waitUntil(() => form.ready)
  return { form, scope }
}

it.each([
  ['of the same project suggests the same people', 'p', ['gao', 'li']],
  ['of another project suggests nobody', 'other', ['', '']],
])('the form for the next problem %s', async (_, pid, people) => {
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
