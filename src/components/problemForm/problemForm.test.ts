import { shell } from '@shell'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { CheckProblemService } from '@/services/checkProblems'
import { dailyManners, emptyValues, problemChecks, problemOf, useProblemForm } from '.'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { saveLocalTime: 'd' } }) }))

it('a draft that has waited until its rectifier left the firm asks for another one, and keeps all else', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const firm = { ContractorsID: 'firm', ProID: 'here', ContractorsName: '华建' }
  await DBUtils.saveRecords('t_contractors', 'ContractorsID', firm)
  await DBUtils.saveRecords('t_participants', 'AccountID', { AccountID: 'gao', ContractorsID: 'firm' })
  const draft = { ...emptyValues, ...firm, saveLocalTime: 'd', ProblemDescription: '渗水', RetestID: 'zhou' }
  await CheckProblemService.drafts.save(problemOf({ ...draft, RectificationID: 'li', RectificationName: '李工' }))
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { form } = scope.run(() =>
    useProblemForm({
      empty: emptyValues,
      levels: () => [],
      fresh: () => ({}),
      checks: problemChecks,
      record: problemOf,
      manners: dailyManners,
    }),
  )!
  await vi.waitUntil(() => form.ready)
  expect(form.values).toMatchObject({ ...draft, RectificationID: '', RectificationName: '' })
})
