import { expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import { PROBLEM_STATUS, type ShownProblem } from '@/services/checkProblems'
import { allowedProblemActions } from './problemActions'

const { OPEN, RECTIFIED, UNASSIGNED } = PROBLEM_STATUS

it.each([
  ['with the server', true, ['完成整改', '问题指派', '同意销项', '问题转派', '调整整改期限']],
  ['without the server, when steps wait on the phone', false, ['完成整改', '同意销项']],
])('each action passes on the problem and the last event that the user has seen: %s', (_, hasServer, among) => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { id: 'firm', OrgType: 3 } }))
  const open = vi.spyOn(NativeUtil, 'openPage').mockReturnValue(undefined as never)
  open.mockClear()
  const problem = { CheckProblemID: 'leak', ProID: 'site', CreaterID: 'me', RectificationID: 'me' }
  const actions = [OPEN, RECTIFIED, UNASSIGNED].flatMap((Status) =>
    allowedProblemActions({ ...problem, Status } as ShownProblem, 'her reply', hasServer),
  )
  expect(actions.map(({ text }) => text)).toEqual(expect.arrayContaining(among))
  for (const { text, run } of actions) {
    void run()
    const [page, query] = open.mock.lastCall!
    const { id, CheckProblemID = id, session, seen } = query as Record<string, string>
    const named = page === 'assignProblem' ? NativeUtil.session(session!) : [CheckProblemID]
    expect([named, seen], text).toEqual([['leak'], 'her reply'])
    expect(page === 'problemCommunicate', text).toBe(!hasServer)
  }
})
