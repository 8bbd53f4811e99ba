import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { type DocumentValues, emptyDocumentValues, formValuesOfDocument } from '@/components/approval'
import { findMistakeMessage } from '@/components/form'
import { NativeUI } from '@/native/ui'
import type { CompletionBillLine, ChangeNotice } from '@/services/changeOrders'
import { APPROVAL_STEP } from '@/services/workflow'
import {
  completionBillTotal,
  emptyBillLine,
  billLinePrice,
  findBillMistake,
  billLinePriceText,
  findVerifiedQuantityMistake,
  prefillVerifiedQuantities,
  withVerifiedQuantities,
} from './bill'
import { saveCompletionWithVerifiedBill, loadChangeCompletion, type ShownCompletion } from './completion'
import { createChangeCompletionChoosers } from './completionChoices'
import { type CompletionDraft, changeCompletionFormChecks, emptyChangeCompletion } from './completionValues'
import { dayAsServerTime } from './days'
import { saveOwnerInstructions, loadChangeNotice, type ShownChangeNotice } from './notice'
import { createChangeNoticeChoosers } from './noticeChoices'
import { useChangeNoticeFormSettings } from './noticeSettings'
import { emptyChangeNotice, changeNoticeFormChecks } from './noticeValues'
import { updateReopenedDraft } from './orderForm'
import { declarationPeriods } from '../declared/periods'

const { choose, post } = vi.hoisted(() => ({
  choose: vi.fn(),
  post: vi.fn<(key: string, fields: object) => Promise<object>>(),
}))
vi.mock('@/components/choose', () => ({ choose }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const line = (fields: Partial<CompletionBillLine> = {}): CompletionBillLine => ({
  ...emptyBillLine(),
  Content: '砌体',
  UnitName: 'm³',
  EntryNumber: '3',
  UnitPrice: '0.5',
  ...fields,
})

it.each<[string, Partial<CompletionBillLine>, string | undefined]>([
  ['nothing missing', {}, undefined],
  ['a deduction', { EntryNumber: '-2' }, undefined],
  ['four decimals', { EntryNumber: '1.2345' }, undefined],
  ['no unit', { UnitName: '' }, '请输入内容完整,再保存'],
  ['a stored 0', { EntryNumber: 0 }, '请输入内容完整,再保存'],
  ['a typed 0', { EntryNumber: '0.0' }, '申报工程量不允许为0'],
  ['a price of 0', { UnitPrice: '0' }, '单价不允许为0'],
  ['five decimals', { EntryNumber: '1.23456' }, '申报工程量只能输入最多四位小数点'],
  ['an exponent', { EntryNumber: '1e3' }, '申报工程量只能输入最多四位小数点'],
  ['a price of five decimals', { UnitPrice: 1.23456 }, '单价只能输入最多四位小数点'],
])('a bill line with %s', (_, fields, message) =>
  expect(findBillMistake([line(), line(fields)], 'save')?.message).toBe(message),
)

it('a missing entry in a later line comes before a quantity of 0; a new line has its own message', () => {
  expect(findBillMistake([line({ EntryNumber: '0' }), emptyBillLine()], 'add')).toEqual({
    index: 1,
    message: '请输入内容完整,再添加工程量清单',
  })
  expect(findBillMistake([], 'save')).toBeUndefined()
})

it('a bill is summed up without rounding errors; a line keeps its price while its unit price is missing', () => {
  const lines = [
    ['12.345', '86.5'],
    ['3.2', '150.25'],
    ['-1.25', '42.4'],
  ].map(([EntryNumber, UnitPrice]) => line({ EntryNumber, UnitPrice }))
  expect(completionBillTotal(lines)).toBe(1495.6425)
  expect([billLinePrice(line()), billLinePrice(line({ UnitPrice: '', CombinedPrice: 7 }))]).toEqual([1.5, 7])
  expect([billLinePriceText(line()), billLinePriceText(emptyBillLine())]).toEqual(['1.5000', ''])
})

it.each<
  [
    CompletionBillLine['ReceiptNumber'],
    string | null,
    CompletionBillLine['ReceiptNumber'],
    CompletionBillLine['ReceiptNumber'],
  ]
>([
  [null, null, '3', '3'],
  ['', null, '3', '3'],
  [0, null, '3', 0],
  [0, '未施工', 0, 0],
  ['2', null, '2', '2'],
])(
  'a verified quantity of %j with the explanation %j counts as %j, and the bill offers %j',
  (ReceiptNumber, ReceiptContent, counted, offered) => {
    const lines = [line({ ReceiptNumber, ReceiptContent })]
    expect([
      withVerifiedQuantities(lines)[0]!.ReceiptNumber,
      prefillVerifiedQuantities(lines)[0]!.ReceiptNumber,
    ]).toEqual([counted, offered])
  },
)

it.each([
  ['3', '3', undefined],
  ['3', '0', undefined],
  ['3', '3.0001', '核实工程量不能大于申报工程量'],
  ['3', '1.23456', '只能输入最多四位小数点'],
  ['3', '', '只能输入最多四位小数点'],
  ['-1.25', '-1.25', undefined],
  ['-1.25', '-1', '核实工程量不能大于申报工程量'],
])('a declared quantity of %s, verified as %j, gives the message %j', (EntryNumber, receipt, message) =>
  expect(findVerifiedQuantityMistake(line({ EntryNumber }), receipt)).toBe(message),
)

it.each([
  [new Date(2026, 2, 1), '昨天', '2026-02-28', '2026-02-28'],
  [new Date(2026, 0, 1), '昨天', '2025-12-31', '2025-12-31'],
  [new Date(2026, 4, 6), '昨天', '2026-05-5', '2026-05-5'],
  [new Date(2026, 4, 6), '今天', '2026-05-6', '2026-05-6'],
  [new Date(2026, 4, 6), '本周', '2026-05-04', '2026-05-10'],
  [new Date(2028, 1, 9), '本月', '2028-02-01', '2028-02-29'],
  [new Date(2026, 0, 31), '上月', '2025-12-01', '2025-12-31'],
  [new Date(2026, 2, 31), '上月', '2026-02-01', '2026-02-28'],
])('on %s the period "%s" lasts from %s to %s', (today, name, first, last) =>
  expect(declarationPeriods(today)[name]).toEqual({
    DeclarationTimeStart: `${first} 00:00:00`,
    DeclarationTimeEnd: `${last} 23:59:59`,
  }),
)

const zone = process.env.TZ
afterEach(() => {
  process.env.TZ = zone
})

it.each([
  ['Asia/Shanghai', '2026-12-05 08:00:00'],
  ['UTC', '2026-12-05 00:00:00'],
  ['America/New_York', '2026-12-05 00:00:00'],
])('a day picked in %s is sent as %s', (TZ, time) => {
  process.env.TZ = TZ
  expect([dayAsServerTime('2026-12-05'), dayAsServerTime(''), dayAsServerTime(null)]).toEqual([time, null, null])
})

beforeEach(() => memoryPhone.reset())

const people = [
  { AccountID: 'me', AccountName: '' },
  { AccountID: 'b', AccountName: '' },
]

/** Carries out the repairs one by one, and returns the message that the form shows before each and at the end. */
function readInTurn<Record extends object>(
  values: DocumentValues<Record>,
  checks: Parameters<typeof findMistakeMessage<DocumentValues<Record>>>[1],
  repairs: (() => void)[],
) {
  return [() => {}, ...repairs].map((repair) => {
    repair()
    return findMistakeMessage(values, checks)
  })
}

const set = <Record extends object>(values: DocumentValues<Record>, ...fields: (keyof Record)[]) =>
  fields.map((field) => () => {
    Object.assign(values.record, { [field]: '1' })
  })

const noticeEnd = (amount: string) => [
  '请填写完整现场确认人员',
  '至少添加一位现场确认人员',
  '请添加必填附件',
  `税目明细总金额与${amount}不一致`,
]

it.each([
  [
    1,
    ['PartyBID'],
    ['PlanStartDate', 'PlanCompleteDate'],
    [],
    [
      '请输入变更名称',
      '变更名称字数在60字内',
      '请输入对应合同',
      '该合同下未查询到乙方单位信息',
      '请输入变更类型',
      '请输入变更原因',
      '请输入涉及专业',
      '请输入施工阶段',
      '请输入供应商申报金额',
      '请输入变更部位',
      '请输入预计开工日期',
      '请输入预计完工日期',
      '请输入变更内容',
      '请输入变更详情原因',
      ...noticeEnd('供应商申报金额'),
      undefined,
    ],
  ],
  [
    2,
    [],
    [],
    ['PlanCompleteDate'],
    [
      '请输入变更名称',
      '变更名称字数在60字内',
      '请输入对应合同',
      '请输入变更类型',
      '请输入变更原因',
      '请输入涉及专业',
      '请输入施工阶段',
      '请输入预估金额',
      '请输入预计完工日期',
      '请输入变更部位',
      '请输入变更内容',
      '请输入变更详情原因',
      ...noticeEnd('预估金额').slice(1),
      undefined,
    ],
  ],
] as const)(
  'a notice of kind %s reports its mistakes one by one in a fixed order',
  (type, unit, days, day, messages) => {
    const values = {
      ...emptyDocumentValues<ChangeNotice>(emptyChangeNotice(type)),
      nodes: type === 1 ? [people[0]!, { AccountID: '', AccountName: '' }] : [people[0]!],
    }
    values.groups = [{ ParameterExtID: 'A', IsMust: true, list: [{ IsDeleted: 1 } as never] }]
    const repairs = [
      () => {
        values.record.ChangeName = '加'.repeat(61)
      },
      () => {
        values.record.ChangeName = '加'.repeat(60)
      },
      ...set(
        values,
        'IncContractID',
        ...unit,
        'ChangeCategoryID',
        'ChangeReasonsID',
        'RelatedMajorsID',
        'ProposedStageID',
        'DeclaredAmount',
        ...day,
        'PositionDesciption',
        ...days,
        'ChangeContent',
        'DetaileReasons',
      ),
      ...(type === 1
        ? [
            () => {
              values.nodes = [people[0]!]
            },
          ]
        : []),
      () => {
        values.nodes = people
      },
      () => {
        values.groups[0]!.list!.push({} as never)
      },
      () => {
        values.taxLines = ['0.3', '0.7'].map((AssessAmountTax) => ({
          TaxCategoryName: '',
          TaxRate: 0,
          AssessAmountTax,
          AssessAmount: '',
        }))
      },
    ]
    expect(
      readInTurn(
        values,
        changeNoticeFormChecks(type, () => true),
        repairs,
      ),
    ).toEqual(messages)
  },
)

it('a notice keeps the firm that the chosen contract names if the request for the firm fails', async () => {
  const values = emptyDocumentValues<ChangeNotice>(emptyChangeNotice(1))
  const settings = useChangeNoticeFormSettings(1)
  choose.mockResolvedValueOnce({
    IncContractID: 'contract',
    ContractName: '总包',
    PartyBID: 'firm',
    PartyBName: '砺石',
  })
  post.mockRejectedValue(new Error('cut'))
  await createChangeNoticeChoosers(1, values, settings, { removeAll: () => {} } as never).chooseContracts()
  expect(values.record).toMatchObject({ PartyBID: 'firm', PartyBName: '砺石' })
})

it('a notice gets the firm of the contract that was chosen last, even if its response arrives first', async () => {
  const values = emptyDocumentValues<ChangeNotice>(emptyChangeNotice(1))
  const settings = useChangeNoticeFormSettings(1)
  const { chooseContracts } = createChangeNoticeChoosers(1, values, settings, { removeAll: () => {} } as never)
  const find: Record<string, () => void> = {}
  post.mockImplementation(
    (key, fields) =>
      new Promise((resolve) => {
        const id = JSON.stringify(fields).includes('early') ? 'early' : 'late'
        const tell = () =>
          resolve({
            PostContent: key === 'TaxDetailList' ? [{ TaxCategoryName: id }] : [{ PartyBID: `firm of ${id}` }],
          })
        if (key === 'TaxDetailList') tell()
        else find[id] = tell
      }),
  )
  const choices = ['early', 'late'].map((IncContractID) => {
    choose.mockResolvedValueOnce({ IncContractID, ContractName: IncContractID })
    return chooseContracts()
  })
  await vi.waitFor(() => expect(Object.keys(find)).toHaveLength(2))
  find.late!()
  await choices[1]
  find.early!()
  await choices[0]
  expect([values.record.PartyBID, settings.taxCategories.value]).toEqual([
    'firm of late',
    [{ TaxCategoryName: 'late' }],
  ])
})

it.each([
  ['the same contract again keeps the tax lines', 'contract', 0],
  ['another contract removes the tax lines', 'other', 1],
])('for a notice, choosing %s', async (_, IncContractID, removals) => {
  const values = emptyDocumentValues<ChangeNotice>({ ...emptyChangeNotice(1), IncContractID: 'contract' })
  const taxes = { removeAll: vi.fn() }
  choose.mockResolvedValueOnce({ IncContractID })
  post.mockResolvedValue({ PostContent: [] })
  await createChangeNoticeChoosers(1, values, useChangeNoticeFormSettings(1), taxes as never).chooseContracts()
  expect(taxes.removeAll).toHaveBeenCalledTimes(removals)
})

it.each([
  ['choosing the same category again keeps the reason of a change', 7, 'r'],
  ['choosing another category clears the reason of a change', 8, null],
])('%s', async (_, id, ChangeReasonsID) => {
  const values = emptyDocumentValues<ChangeNotice>({
    ...emptyChangeNotice(2),
    ChangeCategoryID: '7',
    ChangeReasonsID: 'r',
  })
  const settings = useChangeNoticeFormSettings(2)
  settings.categories.value = [{ id, name: '设计优化' }]
  vi.spyOn(NativeUI, 'showList').mockResolvedValue(settings.categories.value[0]!)
  await createChangeNoticeChoosers(2, values, settings, {} as never).chooseCategory()
  expect(values.record).toMatchObject({ ChangeCategoryID: String(id), ChangeReasonsID })
})

it('offers no tax category of the previous contract while those of the new one load', async () => {
  const { readTaxes, taxCategories } = useChangeNoticeFormSettings(1)
  const before = (taxCategories.value = [{ TaxCategoryName: 'former', TaxRate: 0 }])
  post.mockRejectedValueOnce(new Error('cut'))
  const reading = readTaxes(['new'], () => true)
  expect(taxCategories.value).toEqual([])
  await reading
  expect(taxCategories.value).toEqual(before)
})

it('a draft of a notice needs only a name', () => {
  const values = {
    ...emptyDocumentValues<ChangeNotice>({ ...emptyChangeNotice(1), ChangeName: '加高' }),
    requestedStatus: 1,
  }
  expect(
    findMistakeMessage(
      values,
      changeNoticeFormChecks(1, () => true),
    ),
  ).toBeUndefined()
})

it('a draft without approvers gets its author as the first one', () => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '高建军' }))
  expect(updateReopenedDraft(2, formValuesOfDocument(null, 1, []), [], null).nodes).toEqual([
    { AccountID: 'me', AccountName: '高建军' },
  ])
})

it.each([
  [
    1,
    [],
    [
      '请输入对应工程联系单',
      '请输入指令单',
      '请输入申报金额（含税）',
      '请输入施工开始日期',
      '请输入施工结束日期',
      '请输入完工情况描述',
      '至少添加一位现场确认人员',
      '至少添加一个工程量清单',
      '请完整输入工程量清单',
      undefined,
    ],
  ],
  [
    2,
    ['ChangeDesciption'],
    [
      '请输入对应工程联系单',
      '请输入指令单',
      '请输入申报金额（含税）',
      '请输入施工开始日期',
      '请输入施工结束日期',
      '请输入变更前完成情况说明',
      '请输入完工情况描述',
      '至少添加一位现场确认人员',
      undefined,
      '请完整输入工程量清单',
      undefined,
    ],
  ],
] as const)('a completion of kind %s reports its mistakes one by one in a fixed order', (type, before, messages) => {
  const values = { ...emptyDocumentValues<CompletionDraft>(emptyChangeCompletion(type)), nodes: [people[0]!] }
  const repairs = [
    ...set(
      values,
      'ChangeName',
      'SynergyCommandID',
      'DeclaredAmount',
      'ConstructionStartTime',
      'ConstructionEndTime',
      ...before,
      'CompleteDescribe',
    ),
    () => {
      values.nodes = people
    },
    () => {
      values.record.bill = [line({ EntryNumber: '' })]
    },
    () => {
      values.record.bill = [line()]
    },
  ]
  expect(readInTurn(values, changeCompletionFormChecks(type), repairs)).toEqual(messages)
})

it('a completion of a used order cannot be saved even as a draft; work without costs needs no bill', () => {
  const values = {
    ...emptyDocumentValues<CompletionDraft>({ ...emptyChangeCompletion(1), isOrderFree: 0 }),
    requestedStatus: 1,
  }
  expect(findMistakeMessage(values, changeCompletionFormChecks(1))).toBe('该笔完工单已在成本系统中发起，请忽重复提交')
  const free = {
    ...emptyDocumentValues<CompletionDraft>({ ...emptyChangeCompletion(1), IsProduceCost: 0 }),
    nodes: people,
  }
  set(
    free,
    'ChangeName',
    'SynergyCommandID',
    'DeclaredAmount',
    'ConstructionStartTime',
    'ConstructionEndTime',
    'CompleteDescribe',
  ).forEach((put) => put())
  // A stored amount is a number, a typed one a text.
  free.record.DeclaredAmount = 0
  expect(findMistakeMessage(free, changeCompletionFormChecks(1))).toBeUndefined()
  // Some servers write `true` instead of 1.
  Object.assign(free.record, { IsProduceCost: true })
  expect(findMistakeMessage(free, changeCompletionFormChecks(1))).toBe('至少添加一个工程量清单')
})

it('a notice whose order could not be loaded can be chosen again', async () => {
  const values = emptyDocumentValues<CompletionDraft>(emptyChangeCompletion(1))
  const { chooseNotice } = createChangeCompletionChoosers(1, values, () => [])
  const order = { SynergyCommandID: 'order', IsSubmitComplete: 1 }
  let isCut = true
  post.mockImplementation((key) => {
    if (key === 'GetEngineeringContactModel')
      return Promise.resolve({ PostContent: { Contact: { ChangeName: '加高' } } })
    return isCut ? Promise.reject(new Error('cut')) : Promise.resolve({ PostContent: [order] })
  })
  choose.mockResolvedValue({ EngineeringContactID: 'notice' })
  await chooseNotice()
  expect([values.record.ChangeName, values.record.SynergyCommandID]).toEqual(['加高', ''])
  isCut = false
  await chooseNotice()
  expect(values.record.SynergyCommandID).toBe('order')
})

it("the user's photo stays when another notice can't be read and the first is chosen again", async () => {
  const values = emptyDocumentValues<CompletionDraft>(emptyChangeCompletion(2))
  const { chooseNotice } = createChangeCompletionChoosers(2, values, () => [])
  post.mockImplementation((_, fields) =>
    JSON.stringify(fields).includes('first')
      ? Promise.resolve({ PostContent: { Contact: {} } })
      : Promise.reject(new Error('cut')),
  )
  const take = async (EngineeringContactID: string) => {
    choose.mockResolvedValueOnce({ EngineeringContactID })
    await chooseNotice()
  }
  await take('first')
  values.photos.push({ target: 'phone.jpg' })
  await take('second')
  await take('first')
  expect(values.photos).toHaveLength(1)
})

it("choosing another notice replaces the previous notice's photos and files, but keeps the user's own", async () => {
  const values = emptyDocumentValues<CompletionDraft>(emptyChangeCompletion(2))
  const category = { ParameterExtID: 'c', ParameterExtName: '验收资料' }
  const { chooseNotice } = createChangeCompletionChoosers(2, values, () => [category as never])
  values.photos = [{ source: 'own.jpg' }]
  values.groups = [{ ...category, list: [{ FileUrl: 'own.pdf', FileItemName: '验收资料' } as never] }]
  for (const notice of ['first', 'second']) {
    const CommonInfos = {
      ImageList: [{ ID: '1', FileUrl: `${notice}.jpg` }],
      FileItemList: [{ ID: '2', FileUrl: `${notice}.pdf`, FileItemName: '验收资料' }],
    }
    post.mockResolvedValue({ PostContent: { Contact: {}, CommonInfos } })
    choose.mockResolvedValueOnce({ EngineeringContactID: notice })
    await chooseNotice()
  }
  expect(values.photos.map(({ source, target }) => source ?? target)).toEqual(['second.jpg', 'own.jpg'])
  expect(values.groups.flatMap(({ list }) => list!.map(({ FileUrl }) => FileUrl))).toEqual(['second.pdf', 'own.pdf'])
})

it('the owner can decide even if the server returns nothing for the saved instructions', async () => {
  const instructions = [{ Content: '按图施工' }] as ShownChangeNotice['instructions']
  post.mockResolvedValueOnce({ PostContent: null })
  expect(await saveOwnerInstructions({ hasInstructions: true, instructions } as ShownChangeNotice, 2)).toBe(true)
  expect(instructions).toHaveLength(1)
})

it('the owner can approve neither a notice with an empty instruction nor an unconfirmed bill', async () => {
  memoryPhone.reset()
  post.mockReset().mockImplementation((_, fields) => Promise.resolve(structuredClone(fields)))
  const instructions = [{ Content: '停工' }, { Content: '' }]
  const notice = { hasInstructions: true, instructions, savedInstructionTexts: ['停工', null] } as ShownChangeNotice
  const record = { bill: [line()], isCheckAuth: true, isBillConfirmed: false }
  expect(await saveOwnerInstructions(notice, APPROVAL_STEP.APPROVED)).toBe(false)
  expect(await saveCompletionWithVerifiedBill(1, { record, copied: '', approval: {} } as never)).toBe(false)
  expect([memoryPhone.toasts, post.mock.calls]).toEqual([['请填写指令内容', '请确认工程量清单'], []])
  expect(await saveOwnerInstructions(notice, APPROVAL_STEP.REJECTED), 'rejected with an empty instruction').toBe(true)
})

it.each([
  ['as it was corrected', '砌200厚墙', '砌100厚墙'],
  ["in the owner's own words", '按图施工', '按图施工'],
])('after a notice was sent back and corrected, the instruction holds the change %s', async (_, words, told) => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { OrgType: 3 } }))
  const Contact = { EngineeringContactID: 'N', Status: 2, ChangeContent: '砌200厚墙' }
  let stored: object[] = []
  const answers: Record<string, (content: object[]) => unknown> = {
    GetEngineeringContactModel: () => ({
      Contact: { ...Contact },
      IncContractList: [{ IncContractID: 'C' }],
      CommonInfos: { WorkFlow: { CurrentAccountID: 'me' } },
    }),
    EngineeringContactSynergyCommandList: () => stored,
    SynergyCommandSaveOrUpdate: (content) => (stored = structuredClone(content)),
  }
  post.mockReset().mockImplementation((key, fields) => {
    const { PostContent } = fields as { PostContent: object[] }
    return Promise.resolve({ PostContent: answers[key]?.(PostContent) ?? [] })
  })
  const shown = async () => (await loadChangeNotice(1, 'N')).record
  const first = await shown()
  first.instructions[0]!.Content = words
  await saveOwnerInstructions(first, 3)
  expect(first.instructions[0]!.Content).toBe(words)
  Contact.ChangeContent = '砌100厚墙'
  expect((await shown()).instructions).toMatchObject([{ IncContractID: 'C', Content: told }])
})

it('instructions are a new request once the server has returned them with their ids', async () => {
  const instructions = [{ IncContractID: 'C', Content: '停工' }]
  const notice = { hasInstructions: true, instructions, saveLocalTime: 'first' } as ShownChangeNotice
  post
    .mockReset()
    .mockRejectedValueOnce(new Error('cut'))
    .mockResolvedValueOnce({ PostContent: null })
    .mockResolvedValue({ PostContent: [{ SynergyCommandID: 'S', ...instructions[0] }] })
  for (let time = 0; time < 4; time++) await saveOwnerInstructions(notice, 2)
  const keys = post.mock.calls.map(([, fields]) => (fields as { saveLocalTime: string }).saveLocalTime)
  expect(keys).toEqual(['first', 'first', 'first', expect.not.stringMatching('first')])
})

it('what the owner corrects while his decision is prepared stays, and he must decide again', async () => {
  const instructions = [{ IncContractID: 'C', Content: '按图施工' }]
  const notice = { hasInstructions: true, instructions, savedInstructionTexts: [null] } as ShownChangeNotice
  const record = { bill: [line()], hasUnsavedQuantities: true }
  const corrected = [line({ ReceiptNumber: '2' })]
  post.mockReset().mockImplementation((key, fields) => {
    const answer = structuredClone(fields)
    if (key === 'SynergyCommandSaveOrUpdate') notice.instructions[0]!.Content = '停工'
    else record.bill = corrected
    return Promise.resolve(answer)
  })
  const decideOnNotice = () => saveOwnerInstructions(notice, 2)
  const decideOnCompletion = () => saveCompletionWithVerifiedBill(1, { record, copied: '', approval: {} } as never)
  expect([await decideOnNotice(), await decideOnCompletion()]).toEqual([false, false])
  expect([notice.instructions[0]!.Content, record]).toEqual(['停工', { bill: corrected, hasUnsavedQuantities: true }])
  expect([await decideOnNotice(), await decideOnCompletion()]).toEqual([true, true])
})

it('a quantity that the owner verifies while the completion reloads stays', async () => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { OrgType: 3 } }))
  const before = { hasUnsavedQuantities: true, bill: [line({ ReceiptNumber: '1' })] } as ShownCompletion
  const answers: Record<string, () => unknown> = {
    GetEngineeringCompleteModel: () => ({
      CompleteModel: { Status: 2 },
      ItemList: [line()],
      CommonInfos: { WorkFlow: { CurrentAccountID: 'me' } },
    }),
    GetEngineeringContactModel: () => ({ Contact: {} }),
    GetSingleCostSynergyAccount() {
      before.bill = [line({ ReceiptNumber: '2' })]
      return null
    },
  }
  post.mockReset().mockImplementation((key) => Promise.resolve({ PostContent: answers[key]!() }))
  expect((await loadChangeCompletion(1, 'C', before)).record.bill).toMatchObject([{ ReceiptNumber: '2' }])
})
