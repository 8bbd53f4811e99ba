import { beforeEach, expect, it } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { isRecordAlreadyHandledError } from '@/app/request'
import { assertStepNotLate, ChangedByOthersError, TICKED_IN_LIST } from './seen'

beforeEach(() => memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏' })))

type Author = 'me' | 'my deadline' | 'other' | 'message' | 'other at once'

/** The id of an event is its index. "at once": in the same minute as the event before. */
const eventBy = (author: Author, index: number) => ({
  id: String(index),
  kind: { text: author === 'my deadline' ? '调整整改期限' : '整改回复' },
  CreaterID: ['me', 'my deadline'].includes(author) ? 'me' : 'other',
  CreateTime: `2026/12/25 09:0${author === 'other at once' ? index - 1 : index}:00`,
  isMessage: author === 'message' || author === 'my deadline',
})

const OPEN = {}
const OVER = { allowsStep: false }
const FIRST_ATTEMPT = { mayHaveArrived: false }
const REPLY = { stepText: '整改回复' }
const DEADLINE = { stepText: '调整整改期限' }

it.each<[string, string, Author[], string, object]>([
  ['nobody has acted since its author saw the record', 'sent', ['other'], '0', OPEN],
  ['another user has acted since', 'held back', ['other', 'other'], '0', OPEN],
  ['another user has acted since, after the author himself', 'held back', ['me', 'other'], '0', OPEN],
  ['another user has only written a message since', 'sent', ['other', 'message'], '0', OPEN],
  ['the server has noted two events at the same time', 'sent', ['other', 'other at once'], '0', OPEN],
  ['another user has ended the record since', 'refused', ['other', 'other'], '0', OVER],
  ['another user has ended the record, and its author knows that', 'refused', ['other'], '0', OVER],
  ['it has arrived, but its response was lost', 'sent', ['other', 'me'], '0', OVER],
  ['it has arrived, and another user has ended the record', 'sent', ['other', 'me', 'other'], '0', OVER],
  ['it has arrived, and another user has asked for it again', 'sent', ['other', 'me', 'other'], '0', OPEN],
  ['it is a new one after both have acted', 'held back', ['other', 'me', 'other'], '0', FIRST_ATTEMPT],
  ['its author has taken another step, then another user', 'held back', ['other', 'my deadline', 'other'], '0', REPLY],
  [
    'its author has taken another step, and another user has ended the record',
    'refused',
    ['other', 'my deadline', 'other'],
    '0',
    { ...REPLY, ...OVER },
  ],
  [
    'it is a new deadline that has arrived, and another user has ended the record',
    'sent',
    ['other', 'my deadline', 'other'],
    '0',
    { ...DEADLINE, ...OVER },
  ],
  ['its record was ticked in a list', 'sent', ['other', 'other'], TICKED_IN_LIST, OPEN],
  [
    'its record was ticked in a list, and another user has ended it',
    'refused',
    ['other', 'other'],
    TICKED_IN_LIST,
    OVER,
  ],
  ['its record was ticked in a list, and it has arrived', 'sent', ['other', 'me'], TICKED_IN_LIST, OVER],
  [
    'its record was ticked in a list, it has arrived, and another user has acted',
    'sent',
    ['other', 'me', 'other'],
    TICKED_IN_LIST,
    { ...REPLY, ...OVER },
  ],
])('if %s, a step is %s', async (_, outcome, authors, seen, state) => {
  // Some servers return the newest event first.
  const happened = authors.map(eventBy).reverse()
  const result: unknown = await assertStepNotLate(seen, () => Promise.resolve({ happened, ...state })).then(
    () => 'sent',
    (error: unknown) =>
      error instanceof ChangedByOthersError ? 'held back' : isRecordAlreadyHandledError(error) ? 'refused' : error,
  )
  expect(result).toBe(outcome)
})
