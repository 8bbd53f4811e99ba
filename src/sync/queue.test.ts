import { AxiosError } from 'axios'
import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { leaveWorkBehind } from './otherGroups'
import { sendPhotos } from './photos'
import { type QueuedRecord, sendQueue, type UnsentError, WAITING } from './queue'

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

it('a queue that was never written sends nothing', async () => {
  await sendQueue(queue, noReport)
  expect(send).not.toHaveBeenCalled()
})

it('sends what waits, not the drafts; a refused record is named, one that is already handled is settled', async () => {
  const answers: Record<string, unknown> = { refused: refused(2, '缺少部位'), handled: refused(8, '') }
  send.mockImplementation(({ text }) => (answers[text] ? Promise.reject(answers[text] as Error) : Promise.resolve()))
  await fill(
    ['refused', 'draft', 'handled', 'good'].map((text) => ({
      text,
      saveLocalTime: text,
      missionStatus: text === 'draft' ? 0 : 200,
    })),
  )
  await expect(sendQueue({ ...queue, waiting: WAITING }, noReport)).rejects.toThrow('refused（缺少部位）')
  expect(await waiting()).toEqual(['refused', 'draft'])
})

it('however many records get no answer, those behind them are sent', async () => {
  await fill(['a', 'b', 'c', 'd'].map((text) => ({ text, saveLocalTime: text })))
  send.mockImplementation(({ text }) => (text === 'd' ? Promise.resolve() : Promise.reject(silence())))
  await expect(sendQueue(queue, noReport)).rejects.toThrow('a（timeout）；b（timeout）；c（timeout）')
  expect(await waiting()).toEqual(['a', 'b', 'c'])
})

it.each([true, false])('photos that meet a dead line are told as such (object storage: %s)', async (open) => {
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
  const { records } = await sendQueue(queue, noReport).then(
    () => null as never,
    (error: UnsentError) => error,
  )
  expect(records.map(({ reason }) => reason)).toEqual(['网络中断'])
  vi.restoreAllMocks()
})

it('behind a step that got no answer, the others of its problem wait; a refused one holds up nothing', async () => {
  await fill(['a1', 'b1', 'a2', 'b2'].map((text) => ({ text, saveLocalTime: text })))
  const answers: Record<string, unknown> = { a1: silence(), b1: refused(2, '') }
  send.mockImplementation(({ text }) => (answers[text] ? Promise.reject(answers[text] as Error) : Promise.resolve()))
  await expect(sendQueue({ ...queue, about: ({ text }) => text[0] }, noReport)).rejects.toThrow('a1（timeout）；b1；a2')
  expect(await waiting()).toEqual(['a1', 'b1', 'a2'])
})

it("what is refused for good waits apart for its author, and is taken back; the server's own trouble decides nothing", async () => {
  await fill(['refused', 'trouble', 'late'].map((text) => ({ text, saveLocalTime: text })))
  const answers: Record<string, unknown> = {
    refused: refused(2, '问题已关闭'),
    trouble: refused(255, ''),
    late: refused(8, ''),
  }
  send.mockImplementation(({ text }) => Promise.reject(answers[text] as Error))
  const takeBack = vi.fn(() => () => Promise.resolve())
  const { message, records } = await sendQueue({ ...queue, refused: 't_refused', takeBack }, noReport).then(
    () => null as never,
    (error: UnsentError) => error,
  )
  expect(message).toBe('refused（问题已关闭）；trouble；late（服务器没有接受）')
  expect(records.map(({ isTooLate }) => isTooLate)).toEqual([undefined, undefined, true])
  expect(await waiting()).toEqual(['trouble'])
  expect(await DBUtils.sql.select('t_refused')).toMatchObject([
    { saveLocalTime: 'refused', refusal: '问题已关闭' },
    { saveLocalTime: 'late' },
  ])
  expect(takeBack).toHaveBeenCalledTimes(2)
})

it("a record that its user deletes or takes back while another one is sent isn't sent", async () => {
  await fill(['sent', 'deleted', 'taken back'].map((text) => ({ text, saveLocalTime: text, missionStatus: 200 })))
  send.mockImplementationOnce(async () => {
    await DBUtils.sql.delete('t_local', { text: 'deleted' })
    await DBUtils.sql.update('t_local', { missionStatus: 0 }, { text: 'taken back' })
  })
  await sendQueue({ ...queue, waiting: WAITING }, noReport)
  expect(send).toHaveBeenCalledOnce()
  expect(await waiting()).toEqual(['taken back'])
})

it('a record that two pages want to send at once goes up once', async () => {
  await fill([{ text: 'a', saveLocalTime: 'a' }])
  await Promise.all([sendQueue(queue, noReport), sendQueue(queue, noReport)])
  expect(send).toHaveBeenCalledOnce()
})

it.each<[string, () => Promise<unknown>, string[]]>([
  ['edits', () => DBUtils.sql.update('t_local', { text: 'new' }, { text: 'old' }), ['new']],
  ['takes back', () => DBUtils.sql.update('t_local', { missionStatus: 0 }, { text: 'old' }), []],
  ['deletes', () => DBUtils.sql.delete('t_local', { text: 'old' }), []],
  [
    'deletes with its photos',
    async () => {
      await DBUtils.sql.delete('t_local', { text: 'old' })
      throw new Error('no such file')
    },
    [],
  ],
])('a record that its user %s while its photos go up never arrives as it was', async (_, change, arrived) => {
  await fill([{ text: 'old', saveLocalTime: 'k', missionStatus: 200 }])
  const post = vi.spyOn(http, 'post').mockResolvedValue({ data: {} })
  const sendPhotosOnce = vi.fn(() => Promise.resolve()).mockImplementationOnce(async () => void (await change()))
  await sendQueue<Row>(
    {
      ...queue,
      waiting: WAITING,
      async send({ text }, _report, postRecord) {
        await sendPhotosOnce()
        await postRecord('CreateBatchProblem', text)
      },
    },
    noReport,
  )
  // By the key the server knows it again, should the answer get lost.
  expect(post.mock.calls.map(([, body]) => JSON.parse(body as string) as object)).toMatchObject(
    arrived.map((PostContent) => ({ PostContent, saveLocalTime: 'k' })),
  )
  post.mockRestore()
})

it('a record that its user edits while it is sent stays, and goes up again', async () => {
  await fill([{ text: 'old', saveLocalTime: 'k' }])
  send.mockImplementationOnce(async () => {
    await DBUtils.sql.update('t_local', { text: 'new' }, { saveLocalTime: 'k' })
  })
  await sendQueue(queue, noReport)
  expect(await waiting()).toEqual(['new'])
  await sendQueue(queue, noReport)
  expect(send.mock.lastCall?.[0].text).toBe('new')
  expect(await waiting()).toEqual([])
})

it('a record leaves the queue also when another form has widened the table meanwhile', async () => {
  await fill([{ text: 'sent', saveLocalTime: 'k', missionStatus: 200 }])
  send.mockImplementationOnce(() =>
    DBUtils.saveRecords('t_local', 'saveLocalTime', { saveLocalTime: 'd', text: 'draft', Remark: '' }),
  )
  await sendQueue({ ...queue, waiting: WAITING }, noReport)
  expect(await waiting()).toEqual(['draft'])
})

it('what its author began for one of his groups waits while he is signed in for another', async () => {
  const signIn = (TopOrgID: string) => memoryPhone.storage.set('UserInfo', JSON.stringify({ OrgModel: { TopOrgID } }))
  signIn('a')
  await fill([{ text: 'of a', saveLocalTime: 'a' }])
  await leaveWorkBehind(['t_local'])
  signIn('b')
  await fill([{ text: 'of b', saveLocalTime: 'b' }])
  await expect(sendQueue({ ...queue, refused: 't_refused' }, noReport)).rejects.toThrow('of a（属于您的另一家公司')
  expect(await waiting()).toEqual(['of a'])
  await leaveWorkBehind(['t_local'])
  signIn('a')
  await sendQueue(queue, noReport)
  expect(await waiting()).toEqual([])
})
