import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { choose } from '@/components/choose'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import type { FileItem } from '@/services/attachments'
import { type Project, storeCurrentProject } from '@/services/projects'
import type { CommonInfos, TaxCategory, TaxLine } from '@/services/workflow'
import { assertNoNewDocumentEvents, lastDocumentEventId } from '@/services/workflow/happenings'
import {
  copyRecipientsWithStoredIds,
  attachmentsNumberedFromOne,
  copyRecipientsToSend,
  attachmentsToSend,
  uploadNewImages,
  approversToSend,
  taxLinesToSend,
} from './bodies'
import { approvalActions } from './decisions'
import { useApprovalDocument } from './document'
import { groupFilesByCategoryId, groupFilesByCategoryName } from './files'
import { useApprovalDocumentForm } from './form'
import { initialApprovers, rememberApprovers, useApproverEditor } from './people'
import { isSettingOn, createFormSettingReader } from './settings'
import { taxCategoryText, useContractTaxCategories, useTaxLineEditor } from './taxes'
import { type DocumentValues, emptyDocumentValues, type Approver, formValuesOfDocument } from './values'

const picked = vi.hoisted(() => ({ choosePerson: vi.fn(), choosePeople: vi.fn() }))
vi.mock('@/components/choosePeople', () => picked)
const sendPhotos = vi.hoisted(() => vi.fn())
vi.mock('@/sync/photos', () => ({ sendPhotos }))
const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

beforeEach(() => {
  memoryPhone.reset()
  vi.clearAllMocks()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '高建军' }))
})

const valuesWith = (values: Partial<DocumentValues<object>>): DocumentValues<object> => ({
  ...emptyDocumentValues({}),
  ...values,
})
const person = (AccountID: string, more: Partial<Approver> = {}): Approver => ({
  AccountID,
  AccountName: `Mr ${AccountID}`,
  ...more,
})
const stored = { NodeID: 'N', FlowID: 'F', IsDeleted: 0 }
const entry = (AccountID: string) => person(AccountID, { ...stored, NodeID: `node ${AccountID}` })
const removed = (AccountID: string) => ({ ...entry(AccountID), IsDeleted: 1 })
const storedRoute = (...nodes: Approver[]) => ({ nodes, copied: [], images: [] })

it.each<[string, Partial<DocumentValues<object>>, boolean, object[]]>([
  [
    'people whom the server has on the route keep their entries; one who was removed comes last, marked as deleted',
    { nodes: ['me', 'c', 'd'].map((id) => person(id)), stored: storedRoute(entry('me'), entry('b'), entry('c')) },
    false,
    [entry('me'), entry('c'), person('d'), removed('b')],
  ],
  [
    'people after a new one get new entries, so that they also follow him on a server that lists new entries last',
    { nodes: ['me', 'd', 'c'].map((id) => person(id)), stored: storedRoute(entry('me'), entry('b'), entry('c')) },
    true,
    [entry('me'), person('d'), person('c'), removed('b'), removed('c')],
  ],
  [
    'a route on which the server has everybody twice',
    {
      nodes: ['me', 'b'].map((id) => person(id)),
      stored: storedRoute(entry('me'), entry('b'), person('me', stored)),
    },
    true,
    [entry('me'), entry('b'), person('me', { ...stored, IsDeleted: 1 })],
  ],
  [
    'no people once the document was submitted',
    { isEdit: true, nodes: [entry('me'), entry('b')], stored: storedRoute(entry('me'), entry('b')) },
    false,
    [],
  ],
  [
    'a person with two roles only in the later one, and no empty role',
    {
      nodes: [
        person('me'),
        person('b', { ParameterExtID: '1' }),
        person('', { ParameterExtID: '2' }),
        person('b', { ParameterExtID: '3' }),
      ],
    },
    true,
    [person('me'), person('b', { ParameterExtID: '3' })],
  ],
  [
    'all fields that came from the server',
    { nodes: [person('me', { ...stored, OrgName: '砺石', url: 'a.jpg' } as object)] },
    true,
    [person('me', { ...stored, OrgName: '砺石' } as object)],
  ],
])('the approvers in a request: %s', (_, values, hasRoles, nodes) =>
  expect(approversToSend(valuesWith(values), hasRoles)).toEqual(nodes),
)

it('copy recipients are sent unchanged; one that the user removed is sent as deleted', () => {
  const [one, two] = ['1', '2'].map((ID, Number) => ({ ID, Number, AccountID: `a${ID}`, AccountName: '' })) as [
    object,
    object,
  ]
  const earlier = { nodes: [], copied: [one, two] as never[], images: [] }
  expect(copyRecipientsToSend(valuesWith({ copyRecipients: earlier.copied, stored: earlier }))).toEqual([one, two])
  const added = { AccountID: 'new', AccountName: '' }
  expect(copyRecipientsToSend(valuesWith({ copyRecipients: [added, two as never], stored: earlier }))).toEqual([
    { ...added, Number: 0 },
    two,
    { ...one, IsDeleted: 1 },
  ])
})

it('a copy recipient keeps his id when another recipient is added', () => {
  const somebody = (AccountID: string) => ({ AccountID, AccountName: `Mr ${AccountID}` })
  const stored = {
    nodes: [],
    copied: [
      { ...somebody('a'), ID: '1', Number: 0 },
      { ...somebody('b'), ID: '2', Number: 1 },
    ],
    images: [],
  }
  expect(copyRecipientsWithStoredIds({ copyRecipients: [somebody('c'), somebody('b')], stored })).toEqual([
    { ...somebody('a'), ID: '1', Number: 0, IsDeleted: 1 },
    { ...somebody('c'), Number: 0 },
    { ...somebody('b'), Number: 1, ID: '2' },
  ])
})

it('a copy recipient who was not changed keeps his number', () => {
  const copyRecipients = [{ AccountID: 'a', AccountName: '', ID: '1', Number: 3 }]
  expect(
    copyRecipientsWithStoredIds({ copyRecipients, stored: { nodes: [], copied: copyRecipients, images: [] } }),
  ).toEqual(copyRecipients)
})

it('only new photos are uploaded; photos copied from another record keep their address', async () => {
  sendPhotos.mockResolvedValueOnce([{ Address: '/new.jpg' }])
  const old = { ID: '1', FileUrl: '/old.jpg', Label: '', Number: 4 }
  const gone = { ID: '2', FileUrl: '/gone.jpg', Label: '', Number: 5 }
  const images = await uploadNewImages(
    [
      { target: '/notice.jpg', label: '部位', isFileUrl: true },
      { target: 'phone.jpg' },
      { ID: '1', target: '/old.jpg', Number: 4 },
    ] as never,
    [old, gone],
  )
  expect(sendPhotos.mock.calls[0]![0]).toMatchObject([{ target: 'phone.jpg' }])
  expect(images).toEqual([
    { FileUrl: '/notice.jpg', Label: '部位', Number: 0, isFileUrl: true },
    { FileUrl: '/new.jpg', Label: '', Number: 1 },
    { ...old, IsDeleted: 0 },
    { ...gone, IsDeleted: 1 },
  ])
  sendPhotos.mockRejectedValueOnce(new Error('cut'))
  await expect(uploadNewImages([{ target: 'phone.jpg' }] as never, [])).rejects.toThrow('图片上传失败！')
})

const file = (FileName: string, more: Partial<FileItem>) => ({ FileName, FileUrl: FileName, ...more }) as FileItem
const categories = [
  { ParameterExtID: 'A', ParameterExtName: '图纸' },
  { ParameterExtID: 'B', ParameterExtName: '照片' },
] as never[]
const namesOf = (groups: ReturnType<typeof groupFilesByCategoryId>) =>
  groups.map(({ ParameterExtName, list }) => [ParameterExtName, ...list!.map(({ FileName }) => FileName)])

it('files are grouped by category id, the oldest first', () => {
  const files = [
    file('late', { FileItemID: 'A', CreateTime: '2026/12/10 08:00:00' }),
    file('lost', { FileItemID: 'C' }),
    file('early', { FileItemID: 'A', CreateTime: '2026-12-09T08:00:00' }),
  ]
  expect(namesOf(groupFilesByCategoryId(categories, files))).toEqual([['图纸', 'early', 'late'], ['照片']])
})

it('files of another document kind are grouped by category name, the rest under "其他附件", wherever it stands', () => {
  const files = [
    ['1', '别的'],
    ['2', '照片'],
    ['3', '又一种'],
  ].map(([name, FileItemName]) => file(name!, { FileItemName }))
  expect(namesOf(groupFilesByCategoryName(categories, files))).toEqual([
    ['图纸'],
    ['照片', '2'],
    ['其他附件', '1', '3'],
  ])
  const others = { ParameterExtID: 'C', ParameterExtName: '其他附件' } as never
  expect(namesOf(groupFilesByCategoryName([others, ...categories], files))).toEqual([
    ['其他附件', '1', '3'],
    ['图纸'],
    ['照片', '2'],
  ])
})

it('stored files keep their numbers when sent, or all files are numbered anew', () => {
  const groups = [
    {
      ParameterExtID: 'A',
      list: [file('old', { ID: '1', Number: 7, IsDeleted: 1 }), file('a', { FileItemName: '图纸' })],
    },
    { ParameterExtID: 'B', list: [file('b', {})] },
  ]
  expect(attachmentsToSend(valuesWith({ groups }), false)).toMatchObject([
    { ID: '1', Number: 7, IsDeleted: 1 },
    { Number: 0 },
    { Number: 1 },
  ])
  expect(attachmentsToSend(valuesWith({ groups }), false)[1]).not.toHaveProperty('FileItemName')
  expect(attachmentsNumberedFromOne(groups).map(({ Number }) => Number)).toEqual([1, 2, 3])
})

const line = (AssessAmountTax: string | number, TaxRate: number, more = {}): TaxLine => ({
  TaxCategoryName: '建筑服务',
  TaxRate,
  AssessAmountTax,
  AssessAmount: 'old',
  ...more,
})

it.each([
  ['6500', 0.13, 5655],
  ['8000', 0.07, 7440],
  [8000, 0.09, 7280],
  ['', 0.09, ''],
])('a tax line of %j at a rate of %j is sent with %j before tax', (amount, rate, rest) =>
  expect(taxLinesToSend(valuesWith({ taxLines: [line(amount, rate)] }))[0]!.AssessAmount).toBe(rest),
)

it.each<[TaxCategory[], Partial<TaxLine>]>([
  [
    [{ TaxCategoryName: '建筑服务', TaxRate: 0.09 }],
    { TaxCategoryName: '建筑服务', TaxRate: 0.09, AssessAmountTax: '2100.05', Type: 1 },
  ],
  [
    [
      { TaxCategoryName: 'a', TaxRate: 0.1 },
      { TaxCategoryName: 'b', TaxRate: 0.2 },
    ],
    { TaxCategoryName: '', TaxRate: 0, AssessAmountTax: '', Type: 1 },
  ],
])('with the tax categories %j a new tax line begins as %j', (offered, expected) => {
  const values = valuesWith({})
  const taxes = useTaxLineEditor(
    values,
    () => '2100.05',
    () => offered,
    1,
  )
  taxes.add()
  expect(values.taxLines).toMatchObject([expected])
  expect(taxes.canAdd.value).toBe(offered.length > 1)
})

it.each([
  [0, true],
  ['0', true],
  ['', false],
  [null, false],
])('for an amount of %j tax lines can be added: %j', (amount, isFilled) =>
  expect(
    useTaxLineEditor(
      valuesWith({}),
      () => amount,
      () => [{ TaxCategoryName: 'a', TaxRate: 0 }],
    ).canAdd.value,
  ).toBe(isFilled),
)

it.each([
  [[], true],
  [1, true],
  ['是', true],
  [false, false],
  [0, false],
  ['', false],
  [null, false],
  [undefined, false],
])('a setting with the value %j is on: %j', (value, on) => expect(isSettingOn(value)).toBe(on))

it("when a setting can't be read, a new document uses the default and a stored one doesn't open", async () => {
  const read = (ID: string) => createFormSettingReader(ID)(Promise.reject(new Error('cut')), ['none'])
  await expect(read('')).resolves.toEqual(['none'])
  await expect(read('stored')).rejects.toThrow('cut')
})

it('tax categories with the same name are listed with their rates', async () => {
  const showList = vi.spyOn(NativeUI, 'showList').mockImplementationOnce((items) => Promise.resolve(items[1]!))
  const categories = [line(1, 0.09), line(1, 0.03), line(1, 0.06, { TaxCategoryName: '服务' })]
  const values = valuesWith({ taxLines: [line(1, 0)] })
  await useTaxLineEditor(
    values,
    () => 1,
    () => categories,
  ).choose(values.taxLines[0]!)
  expect(showList.mock.lastCall![0]).toMatchObject(['建筑服务-9%', '建筑服务-3%', '服务'].map((text) => ({ text })))
  expect(values.taxLines).toEqual([line(1, 0.03)])
})

it('only removed tax lines that were stored are kept, marked as deleted', () => {
  const values = valuesWith({ taxLines: [line(1, 0, { TaxDetailID: 'T' }), line(2, 0)] })
  useTaxLineEditor(
    values,
    () => 3,
    () => [],
  ).removeAll()
  expect([values.taxLines, values.removedLines]).toMatchObject([[], [{ TaxDetailID: 'T', IsDeleted: 1 }]])
  expect([taxCategoryText(line(1, 0.07)), taxCategoryText(line(1, 0.07, { TaxCategoryName: '' }))]).toEqual([
    '建筑服务-7%',
    '请选择税率',
  ])
})

const roles = ['1', '2'].map((ParameterExtID): Approver => ({
  AccountID: '',
  AccountName: '',
  ParameterExtID,
  Value: '[2]',
}))
const idsOf = (nodes: readonly Approver[]) => nodes.map(({ AccountID }) => AccountID)

it.each<[string, Approver[], Approver[], string[], string?]>([
  ['no earlier document', [], [], ['me']],
  ['one with a single confirmer, who is not taken over', [person('x'), person('b')], [], ['me']],
  ['one with two confirmers', [person('x'), person('b'), person('c')], [], ['me', 'b', 'c']],
  ['one with roles', [person('x'), person('b', { ParameterExtID: '2' })], roles, ['me', '', 'b']],
  ['one with two confirmers in another project', [person('x'), person('b'), person('c')], [], ['me'], 'elsewhere'],
  ['one with roles in another project', [person('b', { ParameterExtID: '2' })], roles, ['me', '', ''], 'elsewhere'],
])('the approvers of a new document after %s', (_, before, offered, ids, ProID = 'here') => {
  storeCurrentProject({ ProID: 'here' } as Project)
  rememberApprovers('other', [person('x'), person('y'), person('z')], 'here')
  if (before.length) rememberApprovers('visa', before, ProID)
  expect(idsOf(initialApprovers(offered, 'visa'))).toEqual(ids)
})

it("approvers are chosen from the contract's firm, and nobody can be added twice", async () => {
  const values = valuesWith({ nodes: [person('me')] })
  let OrgID: string | null = null
  const approvers = useApproverEditor(values, { projectAndFirm: () => ({ ProjectID: 'P', OrgID }) })
  await approvers.add()
  OrgID = 'firm'
  picked.choosePerson.mockResolvedValue({ id: 'b', username: 'B' })
  await approvers.add()
  await approvers.add()
  expect([idsOf(values.nodes), memoryPhone.toasts]).toEqual([
    ['me', 'b'],
    ['请先选择对应合同', '该人员已存在'],
  ])
  expect(picked.choosePerson.mock.calls[0]![0]).toMatchObject({
    coordinationStr: { ProjectID: 'P', OrgID: 'firm', OrgTypeList: [1, 2, 3] },
  })
})

it('one person may fill several roles, but the author may fill none', async () => {
  const values = valuesWith({ nodes: [person('me'), ...roles.map((role) => ({ ...role }))] })
  const approvers = useApproverEditor(values, {
    projectAndFirm: () => ({ ProjectID: 'P', OrgID: 'firm' }),
    hasRoles: () => true,
  })
  picked.choosePerson.mockResolvedValue({ id: 'b', username: 'B' })
  await approvers.tap(1)
  await approvers.tap(2)
  picked.choosePerson.mockResolvedValue({ id: 'me', username: '高建军' })
  await approvers.tap(1)
  expect(values.nodes.map(({ AccountID, ParameterExtID }) => [AccountID, ParameterExtID])).toEqual([
    ['me', undefined],
    ['b', '1'],
    ['b', '2'],
  ])
  expect(picked.choosePerson.mock.calls[0]![0]).toMatchObject({ coordinationStr: { OrgTypeList: [2] } })
})

it('offers no tax category of the previous contract while those of the new one load', async () => {
  const old = [{ TaxCategoryName: '建筑服务', TaxRate: 0.09 }]
  const { categories, read } = useContractTaxCategories()
  categories.value = old
  post.mockRejectedValueOnce(new Error('cut'))
  const reading = read('new')
  expect(categories.value).toEqual([])
  await reading
  expect([categories.value, memoryPhone.toasts]).toEqual([old, ['获取税目明细失败']])
})

it('a tax line that was removed before a reload reappears and is not sent as deleted', async () => {
  const line: TaxLine = {
    TaxDetailID: 'T',
    TaxCategoryName: '建筑服务',
    TaxRate: 0.09,
    AssessAmountTax: 100,
    AssessAmount: 91,
  }
  const form = effectScope().run(() =>
    useApprovalDocumentForm({
      record: {},
      isStored: true,
      send: () => Promise.resolve(),
      loadRecord: () => Promise.resolve({ ...formValuesOfDocument(null, 1, []), taxLines: [line] }),
    }),
  )!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  useTaxLineEditor(
    form.values,
    () => 100,
    () => [],
  ).remove(form.values.taxLines[0]!)
  EventUtil.trigger(EventUtil.ENUMS.REFRESH_LIST)
  await vi.waitFor(() => expect(form.values.taxLines).toHaveLength(1))
  expect(taxLinesToSend(form.values)).toEqual([line])
})

it.each([
  ['whose response got lost reloads the list', [new Error('cut')], ['sent']],
  ['that the server refused does not reload the list', [{ data: { State: 2, Msg: '不行' } }], []],
  [
    'that the server refused after a lost response reloads the list',
    [new Error('cut'), { data: { State: 2, Msg: '不行' } }],
    ['sent'],
  ],
])('going back from a document %s', async (_, failures, told) => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const attempts = [...failures]
  const done = vi.fn()
  const form = effectScope().run(() =>
    useApprovalDocumentForm({
      record: {},
      loadRecord: () => Promise.resolve({}),
      send: () => Promise.reject(attempts.shift() as Error),
      done,
    }),
  )!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  while (attempts.length) await form.submit()
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(done.mock.calls.flat()).toEqual(told)
})

it('going back asks nothing after a draft of an empty document was refused', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const ask = vi.spyOn(NativeUI, 'showDialog')
  const scope = effectScope()
  const form = scope.run(() =>
    useApprovalDocumentForm({
      record: { Theme: '' },
      loadRecord: () => Promise.resolve({}),
      checks: [[({ record }) => record.Theme, '请输入申报主题']],
      send: vi.fn(),
    }),
  )!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  await form.saveServerDraft()
  expect(memoryPhone.toasts).toEqual(['请输入申报主题'])
  pressBack()
  expect(ask).not.toHaveBeenCalled()
  scope.stop()
})

it('after a failed reload the first tap on a decision loads the document again', async () => {
  const approval = { workFlowShow: true, workFlowNodeShow: false, FlowID: 'F', routeList: [] }
  const [retry, prepare, edit] = [vi.fn(), vi.fn(() => false), vi.fn()]
  const decide = async (failure: string) => {
    const detail = { data: { record: {}, groups: [], approval }, failure, retry } as never
    await approvalActions({ detail, id: 'D', page: 'here', prepare, edit }).at(-1)!.run()
    return [retry, prepare].map(({ mock }) => mock.calls.length)
  }
  expect(await decide('获取数据失败')).toEqual([1, 0])
  expect(await decide('')).toEqual([1, 1])
})

it.each([
  [
    'was taken back and sent again',
    { AccountID: 'firm', AccountName: '王磊', Status: 5 },
    '王磊已于12-25 09:30发起审批',
  ],
  [
    "waits for the user's next step, after one that he took on another phone",
    { AccountID: 'me', AccountName: '高建军', Status: 2 },
    '高建军已于12-25 09:30审批通过',
  ],
])('an outdated page takes no decision on a document that %s', async (_, step, news) => {
  const approval = { workFlowShow: true, workFlowNodeShow: false, FlowID: 'F', routeList: [] }
  const started = { AccountID: 'firm', AccountName: '王磊', LogTime: '2026/12/25 09:00:00', Status: 5 }
  const waiting = { AccountID: 'me', LogTime: '0001/01/01 00:00:00', Status: 1 }
  const infos = { RouteLogList: [started, waiting] } as CommonInfos
  const newer = { PostContent: { RouteLogList: [started, { ...step, LogTime: '2026/12/25 09:30:00' }, waiting] } }
  const [reload, prepare] = [vi.fn(), vi.fn(() => false)]
  EventUtil.on('record_change', reload)
  const detail = { data: { record: {}, groups: [], approval, infos } } as never
  const [approve] = approvalActions({ detail, id: 'D', page: 'here', prepare, edit: vi.fn() }).slice(-1)
  post.mockResolvedValueOnce(newer)
  await approve!.run()
  expect([reload, prepare].map(({ mock }) => mock.calls.length)).toEqual([1, 0])
  expect(memoryPhone.toasts).toEqual([`${news}，请先核对单据`])
  post.mockResolvedValueOnce({ PostContent: infos })
  await approve!.run()
  expect(prepare).toHaveBeenCalledOnce()

  // After a lost response the user's own decision doesn't count as news.
  post.mockResolvedValueOnce(newer)
  const again = await assertNoNewDocumentEvents('D', lastDocumentEventId(infos), true).catch(
    (error: Error) => error.message,
  )
  expect(again).toBe(step.AccountID === 'me' ? undefined : news)
})

it('a decision stops if the user opened a chooser while it was being prepared', async () => {
  const approval = { workFlowShow: true, workFlowNodeShow: false, FlowID: 'F', routeList: [] }
  const detail = { data: { record: {}, groups: [], approval } } as never
  const openPage = vi.spyOn(NativeUtil, 'openPage')
  const prepare = () => {
    void choose('completeItemList')
    return true
  }
  await approvalActions({ detail, id: 'D', page: 'here', prepare, edit: vi.fn() }).at(-1)!.run()
  expect(openPage.mock.calls.map(([route]) => route)).toEqual(['completeItemList'])
  openPage.mockRestore()
})

it('a document is loaded again after a step on it on the page of a message', async () => {
  vi.useFakeTimers()
  post.mockResolvedValue({ PostContent: [] })
  const load = vi.fn().mockResolvedValue({ record: { Status: 2 } })
  const scope = effectScope()
  scope.run(() => useApprovalDocument({ id: 'D', itemName: 'item', load, silent: true }))
  const loadsAfterStepOn = async (id: string) => {
    await vi.advanceTimersByTimeAsync(1000)
    load.mockClear()
    EventUtil.trigger('record_change', { id })
    await vi.advanceTimersByTimeAsync(1000)
    return load.mock.calls.length
  }
  expect([await loadsAfterStepOn('E'), await loadsAfterStepOn('D')]).toEqual([0, 1])
  scope.stop()
  vi.useRealTimers()
})

it('an outdated response that arrives last does not replace what the user has typed', async () => {
  vi.useFakeTimers()
  post.mockResolvedValue({ PostContent: [] })
  type Notice = { Status: number; words: string }
  const answers: ((record: Notice) => void)[] = []
  const load = vi.fn<(before?: Notice) => Promise<{ record: Notice }>>(
    () =>
      new Promise((resolve) => {
        answers.push((record) => resolve({ record }))
      }),
  )
  const scope = effectScope()
  const document = scope.run(() => useApprovalDocument({ id: 'D', itemName: 'item', load, silent: true }))!
  await vi.advanceTimersByTimeAsync(0)
  document.reload()
  await vi.advanceTimersByTimeAsync(1000)
  answers[1]!({ Status: 2, words: 'newer' })
  await vi.advanceTimersByTimeAsync(0)
  answers[0]!({ Status: 2, words: 'older' })
  await vi.advanceTimersByTimeAsync(0)
  document.data!.record.words = 'typed'
  document.reload()
  await vi.advanceTimersByTimeAsync(1000)
  expect(load.mock.lastCall![0]).toMatchObject({ words: 'typed' })
  scope.stop()
  vi.useRealTimers()
})
