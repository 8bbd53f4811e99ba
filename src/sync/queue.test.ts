import { AxiosError } from 'axios'
import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { noteGroupOfUnsentWork } from './otherGroups'
import { sendPhotos } from './photos'
import { type QueuedRecord, sendRecordQueue, type UnsentRecordsError, WAITING_RECORD_FIELDS } from './queue'

type Row = QueuedRecord & { text: string; missionStatus?: number }

const send = vi.fn<(row: Row) => Promise<void>>()
const queue = { table: 't_local', send, label: ({ text }: Row) => text }
const noReport = () => undefined

const refused = (State: number, Msg: string) => ({ data: { State, Msg } })
const silence = () => new AxiosError('timeout', AxiosError.ETIMEDOUT)

const waiting = async () => (await DBUtils.sql.select<Row>('t_local')).map(({ text }) => text)
const fill = (rows: object[]) => DBUtils.sql.create('t_local', ['saveLocalTime', 'text', 'missionStatus'], rows)

beforeEach(async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  send.mockReset().mockResolvedValue()
})

it('a queue without a table sends nothing', async () => {
  await sendRecordQueue(queue, noReport)
  expect(send).not.toHaveBeenCalled()
})

it('sends waiting records, not drafts; reports a refused record, and deletes one that is already handled', async () => {
  const answers: Record<string, unknown> = { refused: refused(2, '缺少部位'), handled: refused(8, '') }
  send.mockImplementation(({ text }) => (answers[text] ? Promise.reject(answers[text] as Error) : Promise.resolve()))
  await fill(
    ['refused', 'draft', 'handled', 'good'].map((text) => ({
      text,
      saveLocalTime: text,
      missionStatus: text === 'draft' ? 0 : 200,
    })),
  )
  await expect(sendRecordQueue({ ...queue, waiting: WAITING_RECORD_FIELDS }, noReport)).rejects.toThrow(
    'refused（缺少部位）',
  )
  expect(await waiting()).toEqual(['refused', 'draft'])
})

it('records without an answer do not stop those behind them', async () => {
  await fill(['a', 'b', 'c', 'd'].map((text) => ({ text, saveLocalTime: text })))
  send.mockImplementation(({ text }) => (text === 'd' ? Promise.resolve() : Promise.reject(silence())))
  await expect(sendRecordQueue(queue, noReport)).rejects.toThrow('a（timeout）；b（timeout）；c（timeout）')
  expect(await waiting()).toEqual(['a', 'b', 'c'])
})

it.each([true, false])(
  'photos that fail on a dead connection are reported as a broken network (object storage: %s)',
  async (open) => {
    Expansion.AliOSS.open = open
    memoryPhone.storage.set(
      'AliOSS',
      JSON.stringify({
        response: {
          OssUrl: 'https://files.test/',
          AccessKeyId: 'key',
          AccessKeySecret: 'secret',
          Expiration: '2030-01-01T00:00:00Z',
        },
        lastAuthPeriod: Date.now(),
      }),
    )
    vi.spyOn(http, 'get').mockResolvedValue({ data: { PostContent: ['id'] } })
    vi.spyOn(http, 'post').mockResolvedValue({
      data: { PostContent: JSON.parse(memoryPhone.storage.get('AliOSS')!).response as object },
    })
    shell.files.read = () => Promise.resolve(new Blob(['photo']))
    shell.transfers.send = () => Promise.resolve({ status: 0, text: '', header: () => null })
    send.mockImplementation(async () => {
      await sendPhotos(['_doc/a.jpg'], noReport)
    })
    await fill([{ text: 'a', saveLocalTime: 'a' }])
    const { records } = await sendRecordQueue(queue, noReport).then(
      () => null as never,
      (error: UnsentRecordsError) => error,
    )
    expect(records.map(({ reason }) => reason)).toEqual(['网络中断'])
    vi.restoreAllMocks()
  },
)

it('later steps of a problem wait behind one without an answer, but not behind a refused one', async () => {
  await fill(['a1', 'b1', 'a2', 'b2'].map((text) => ({ text, saveLocalTime: text })))
  const answers: Record<string, unknown> = { a1: silence(), b1: refused(2, '') }
  send.mockImplementation(({ text }) => (answers[text] ? Promise.reject(answers[text] as Error) : Promise.resolve()))
  await expect(sendRecordQueue({ ...queue, subjectOf: ({ text }) => text[0] }, noReport)).rejects.toThrow(
    'a1（timeout）；b1；a2',
  )
  expect(await waiting()).toEqual(['a1', 'b1', 'a2'])
})

it('a record that is refused for good moves to another table and is undone; after a server fault it stays', async () => {
  await fill(['refused', 'trouble', 'late'].map((text) => ({ text, saveLocalTime: text })))
  const answers: Record<string, unknown> = {
    refused: refused(2, '问题已关闭'),
    trouble: refused(255, ''),
    late: refused(8, ''),
  }
  send.mockImplementation(({ text }) => Promise.reject(answers[text] as Error))
  const takeBack = vi.fn(() => () => Promise.resolve())
  const { message, records } = await sendRecordQueue(
    { ...queue, afterRefusal: { moveTo: 't_refused' }, takeBack },
    noReport,
  ).then(
    () => null as never,
    (error: UnsentRecordsError) => error,
  )
  expect(message).toBe('refused（问题已关闭）；trouble；late（服务器拒绝了请求）')
  expect(records.map(({ isTooLate }) => isTooLate)).toEqual([undefined, undefined, true])
  expect(await waiting()).toEqual(['trouble'])
  expect(await DBUtils.sql.select('t_refused')).toMatchObject([
    { saveLocalTime: 'refused', refusal: '问题已关闭' },
    { saveLocalTime: 'late' },
  ])
  expect(takeBack).toHaveBeenCalledTimes(2)
})

it("a record that its user deletes or makes a draft again while another one is sent isn't sent", async () => {
  await fill(['sent', 'deleted', 'taken back'].map((text) => ({ text, saveLocalTime: text, missionStatus: 200 })))
  send.mockImplementationOnce(async () => {
    await DBUtils.sql.delete('t_local', { text: 'deleted' })
    await DBUtils.sql.update('t_local', { missionStatus: 0 }, { text: 'taken back' })
  })
  await sendRecordQueue({ ...queue, waiting: WAITING_RECORD_FIELDS }, noReport)
  expect(send).toHaveBeenCalledOnce()
  expect(await waiting()).toEqual(['taken back'])
})

it('a record that two pages send at the same time is sent once', async () => {
  await fill([{ text: 'a', saveLocalTime: 'a' }])
  await Promise.all([sendRecordQueue(queue, noReport), sendRecordQueue(queue, noReport)])
  expect(send).toHaveBeenCalledOnce()
})

it.each<[string, () => Promise<unknown>, string[]]>([
  ['edits', () => DBUtils.sql.update('t_local', { text: 'new' }, { text: 'old' }), ['new']],
  ['makes a draft of', () => DBUtils.sql.update('t_local', { missionStatus: 0 }, { text: 'old' }), []],
  ['deletes', () => DBUtils.sql.delete('t_local', { text: 'old' }), []],
  [
    'deletes the files of',
    async () => {
      await DBUtils.sql.delete('t_local', { text: 'old' })
      throw new Error('no such file')
    },
    [],
  ],
])(
  'the old state of a record is not sent when its user %s it during the upload of its photos',
  async (_, change, arrived) => {
    await fill([{ text: 'old', saveLocalTime: 'k', missionStatus: 200 }])
    const post = vi.spyOn(http, 'post').mockResolvedValue({ data: {} })
    const sendPhotosOnce = vi.fn(() => Promise.resolve()).mockImplementationOnce(async () => void (await change()))
    await sendRecordQueue<Row>(
      {
        ...queue,
        waiting: WAITING_RECORD_FIELDS,
        async send({ text }, _report, postRecord) {
          await sendPhotosOnce()
          await postRecord('CreateBatchProblem', text)
        },
      },
      noReport,
    )
    // The key lets the server recognise a repeated request when its answer got lost.
    expect(post.mock.calls.map(([, body]) => JSON.parse(body as string) as object)).toMatchObject(
      arrived.map((PostContent) => ({ PostContent, saveLocalTime: 'k' })),
    )
    post.mockRestore()
  },
)

it('a record that its user edits while it is sent stays in the queue, and is sent again', async () => {
  await fill([{ text: 'old', saveLocalTime: 'k' }])
  send.mockImplementationOnce(async () => {
    await DBUtils.sql.update('t_local', { text: 'new' }, { saveLocalTime: 'k' })
  })
  await sendRecordQueue(queue, noReport)
  expect(await waiting()).toEqual(['new'])
  await sendRecordQueue(queue, noReport)
  expect(send.mock.lastCall?.[0].text).toBe('new')
  expect(await waiting()).toEqual([])
})

it('a sent record leaves the queue even if its table has got a new column meanwhile', async () => {
  await fill([{ text: 'sent', saveLocalTime: 'k', missionStatus: 200 }])
  send.mockImplementationOnce(() =>
    DBUtils.saveRecords('t_local', 'saveLocalTime', { saveLocalTime: 'd', text: 'draft', Remark: '' }),
  )
  await sendRecordQueue({ ...queue, waiting: WAITING_RECORD_FIELDS }, noReport)
  expect(await waiting()).toEqual(['draft'])
})

it('a record made for one group waits while its author is signed in for another', async () => {
  const signIn = (TopOrgID: string) => memoryPhone.storage.set('UserInfo', JSON.stringify({ OrgModel: { TopOrgID } }))
  signIn('a')
  await fill([{ text: 'of a', saveLocalTime: 'a' }])
  await noteGroupOfUnsentWork(['t_local'])
  signIn('b')
  await fill([{ text: 'of b', saveLocalTime: 'b' }])
  await expect(sendRecordQueue({ ...queue, afterRefusal: { moveTo: 't_refused' } }, noReport)).rejects.toThrow(
    'of a（属于您的另一家公司',
  )
  expect(await waiting()).toEqual(['of a'])
  await noteGroupOfUnsentWork(['t_local'])
  signIn('a')
  await sendRecordQueue(queue, noReport)
  expect(await waiting()).toEqual([])
})
