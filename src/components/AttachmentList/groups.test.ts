/*
 * Tests `useAttachments` with mocked services. `groups` stands for the form's data: the code under
 * test reads it through a getter and replaces it through `change`. Without both flow ids a change
 * reaches the list directly; with them it is queued, sent and followed by a new read of the
 * server's list, so those tests wait for the result. The last test combines an upload with the
 * submission of a form.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { useForm } from '@/components/form'
import { delaySubmitUntil } from '@/components/form/arriving'
import { NativeUI } from '@/native/ui'
import { type FileItem, GetCommonFileItemList, UpdateCommonInfo } from '@/services/attachments'
import { logHandledError } from '@/utils'
import { type AttachmentGroup, useAttachments } from './groups'

// Tests wait for this call as the sign that a failed change is over, since it comes after the list
// has been read again.
vi.mock('@/utils/debugLog', async (original) => ({ ...(await original<object>()), logHandledError: vi.fn() }))
vi.mock('@/services/attachments', () => ({ GetCommonFileItemList: vi.fn(), UpdateCommonInfo: vi.fn() }))

const item = (FileName: string, fields: Partial<FileItem> = {}): FileItem => ({
  FileItemID: 'g2',
  FileItemName: '图纸',
  FileUrl: `${FileName}.pdf`,
  FileName,
  ...fields,
})
const uploaded = { Address: 'new.pdf', FileName: 'new', FileType: '.pdf' }
const running = { MainID: 'record', FlowID: 'flow' }

let scope: EffectScope
let groups: AttachmentGroup[]
const names = () => groups[1]!.list!.filter(({ IsDeleted }) => !IsDeleted).map(({ FileName }) => FileName)
/**
 * Each call has its own queue and its own unconfirmed changes, so tests about a sequence take
 * `add` and `remove` from one call.
 */
const attachments = (flow = {}) =>
  scope.run(() =>
    useAttachments({
      groups: () => groups,
      flow: () => flow,
      change: (changed) => {
        groups = changed
      },
    }),
  )!

afterEach(() => scope.stop())
beforeEach(() => {
  scope = effectScope()
  vi.clearAllMocks()
  // 'stored' has an `ID`, so removing it marks it as deleted; 'added' has none and is simply
  // dropped.
  groups = [{ ParameterExtID: 'g1' }, { ParameterExtID: 'g2', list: [item('stored', { ID: '1' }), item('added')] }]
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  // 'elsewhere' names the category 'g1', so it must not appear in the second group.
  vi.mocked(GetCommonFileItemList).mockResolvedValue([item('from the server'), item('elsewhere', { FileItemID: 'g1' })])
})

it('without an approval, changes only the list: adds new files, and marks removed stored files as deleted', async () => {
  attachments().add(1, uploaded, 5)
  await attachments().remove(1, 1)
  await attachments().remove(1, 0)
  // `Number` is 2 because the list held two files when 'new' was added; later removals don't
  // renumber it.
  expect(groups[1]!.list).toMatchObject([
    { ID: '1', IsDeleted: 1 },
    { FileName: 'new', FileSize: 5, Number: 2 },
  ])
  expect(UpdateCommonInfo).not.toHaveBeenCalled()
})

it('during an approval, shows an added file only after the server has stored it', async () => {
  attachments(running).add(1, uploaded, 5)
  // The request starts in a promise callback, so the list is still the old one here.
  expect(names()).toEqual(['stored', 'added'])
  await vi.waitFor(() => expect(names()).toEqual(['from the server']))
})

it('keeps files with a foreign category in their group, and takes a deleted one out of the list', async () => {
  const foreign = ['1', '2', '3'].map((ID) => item(ID, { ID, FileItemID: 'of a notice' })) as [
    FileItem,
    FileItem,
    FileItem,
  ]
  groups = [
    { ParameterExtID: 'g1', list: [foreign[0]] },
    { ParameterExtID: 'g2', list: foreign.slice(1) },
  ]
  // Files 1 to 3 stay where their `ID` was shown before. File 4 is in no group yet, so its
  // category 'g2' places it.
  vi.mocked(GetCommonFileItemList).mockResolvedValueOnce([...foreign, item('new', { ID: '4' })])
  attachments(running).add(1, uploaded, 5)
  await vi.waitFor(() => expect(names()).toEqual(['2', '3', 'new']))
  // The group follows the server: 3 and 'new' are absent from this answer, so just 2 remains.
  vi.mocked(GetCommonFileItemList).mockResolvedValueOnce(foreign.slice(0, 2))
  await attachments(running).remove(1, 1)
  await vi.waitFor(() => expect(names()).toEqual(['2']))
})

it('keeps a file that the server refuses to remove, and still sends the next change', async () => {
  const { add, remove } = attachments(running)
  vi.mocked(UpdateCommonInfo).mockRejectedValueOnce(new Error('refused'))
  // The list is read even after a refusal, so this answer repeats the unchanged files.
  vi.mocked(GetCommonFileItemList).mockResolvedValueOnce(groups[1]!.list!)
  await remove(1, 0)
  await vi.waitFor(() => expect(logHandledError).toHaveBeenCalled())
  expect(names()).toEqual(['stored', 'added'])
  add(1, uploaded, 5)
  await vi.waitFor(() => expect(names()).toEqual(['from the server']))
})

it.each([true, false])(
  'a file that is added again after a lost response is stored once, whether or not it has arrived (%s)',
  async (hasArrived) => {
    /** The server's files, by the `saveLocalTime` of their request. */
    const stored = new Map<unknown, FileItem>()
    // The first read fails as well, which leaves the change unconfirmed, so the next `add` reuses
    // its `saveLocalTime`.
    vi.mocked(GetCommonFileItemList)
      .mockRejectedValueOnce(new Error('cut'))
      .mockImplementation(() => Promise.resolve([...stored.values()]))
    vi.mocked(UpdateCommonInfo).mockImplementation(({ FileItemList: [file] }, fields) => {
      // True for the first request only: by the second one the error has been logged.
      const isLost = !stored.size && !vi.mocked(logHandledError).mock.calls.length
      if (!isLost || hasArrived) stored.set(fields!.saveLocalTime, { ...file!, ID: 'stored' })
      return isLost ? Promise.reject(new Error('cut')) : Promise.resolve({} as never)
    })
    const { add } = attachments(running)
    add(1, uploaded, 5)
    await vi.waitFor(() => expect(logHandledError).toHaveBeenCalled())
    // Name and size are the same, and the address doesn't count, so this is the same change. The
    // map then overwrites its entry instead of gaining a second one.
    add(1, { ...uploaded, Address: 'chosen again.pdf' }, 5)
    await vi.waitFor(() => expect(names()).toEqual(['new']))
  },
)

it.each([
  ['contains the uploaded file', true],
  ['is not sent if the upload fails', false],
])('a form that is submitted during an upload %s', async (_, comes) => {
  const list = attachments()
  let arrive = () => {}
  const choose = async () => {
    await new Promise<void>((resolve) => {
      arrive = resolve
    })
    if (comes) list.add(1, uploaded, 5)
    return comes
  }
  // `choose` runs up to its first `await` at once, so `arrive` is already set when the form is
  // submitted.
  const adding = delaySubmitUntil(choose())
  const send = vi.fn(() => Promise.resolve(names()))
  const form = scope.run(() => useForm({ values: {}, send, leavesWithoutAsking: true, sendsOffline: true }))!
  await vi.waitUntil(() => form.ready)
  const submitting = form.submit()
  expect(send).not.toHaveBeenCalled()
  arrive()
  await Promise.all([adding, submitting])
  // `send` returns promises, hence the inner `Promise.all`. After a failed upload it has no
  // results, because it was not called.
  expect(await Promise.all(send.mock.results.map(({ value }) => value))).toEqual(
    comes ? [['stored', 'added', 'new']] : [],
  )
})
