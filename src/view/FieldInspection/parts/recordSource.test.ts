import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { type ProblemRecord, ProblemRecordService } from '@/services/checkProblems'
import '../../../../tests/support/memoryPhone'
import { findRecord } from './recordSource'

const { NETWORK } = EventUtil
const record = (text: string) => ({ problem: { ProblemDescription: text }, steps: [] }) as unknown as ProblemRecord
const after = <T>(time: number, value: T) => new Promise<T>((resolve) => setTimeout(() => resolve(value), time))
const refusal = { data: { State: 2, Msg: '该问题已被删除' } }

beforeEach(() => {
  vi.useFakeTimers()
  NETWORK.NOW = NETWORK.WIFI
})
afterEach(() => vi.useRealTimers())

const SERVER = record('server')
const COPY = record('copy')

it.each<[string, () => Promise<ProblemRecord>, ProblemRecord | null, found: unknown, late: string[]]>([
  ['quick', () => after(1000, SERVER), COPY, 'server', []],
  ['slow', () => after(9000, SERVER), COPY, 'copy', ['server']],
  ['slow, without a copy', () => after(9000, SERVER), null, 'server', []],
  ['silent', () => Promise.reject(new Error('cut')), COPY, 'copy', []],
  ['silent, without a copy', () => Promise.reject(new Error('cut')), null, new Error('no record of id'), []],
  ['refusing', () => Promise.reject(refusal as never), COPY, refusal, []],
])('finds a record when the server is %s', async (_, ask, copy, found, expectedLate) => {
  vi.spyOn(ProblemRecordService, 'GetSingleCheckProblem').mockImplementation(ask)
  vi.spyOn(ProblemRecordService, 'storedRecord').mockResolvedValue(copy)
  const late: (string | undefined)[] = []
  const finding = findRecord('id', ({ problem }) => late.push(problem.ProblemDescription))
    .then(({ problem }) => problem.ProblemDescription, (error: unknown) => error)
  await vi.runAllTimersAsync()
  expect([await finding, late]).toEqual([found, expectedLate])
})

it('without a network keeps in sight what was read before, with the steps taken since then', async () => {
  NETWORK.NOW = NETWORK.OFFLINE
  vi.spyOn(ProblemRecordService, 'storedRecord').mockResolvedValue(null)
  vi.spyOn(ProblemRecordService, 'continued').mockResolvedValue(record('continued'))
  const finding = findRecord('id', () => {}, SERVER)
  await vi.runAllTimersAsync()
  expect(await finding).toMatchObject({ problem: { ProblemDescription: 'continued' }, isAnswered: false })
})
