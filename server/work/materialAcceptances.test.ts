import { beforeEach, expect, it } from 'vitest'
import type {
  MaterialAcceptanceItem,
  MaterialAcceptanceModel,
  MaterialAcceptanceRecord,
} from '../../src/services/materialAcceptance/records'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { contractors } from '../company/records'
import { materialTypes } from '../dictionaries/materialTypes'
import { materialAcceptances } from './materialAcceptances'
import { sentMessages, userTasks } from './tasks'

const COLLEAGUE = '13900000028'

const company = await SampleCompany.create()
const {
  store,
  accountOf,
  project: { ProID: ProjectID },
} = company
const send = company.sender('MaterialAcceptance')
const unit = store
  .table(contractors)
  .where({ ProID: ProjectID })
  .find(({ ContractorsName }) => ContractorsName.startsWith('砺石'))!
const leaf = store.table(materialTypes).where({ MaterialTypeName: '商品混凝土' })[0]!

const line = { MaterialName: '商品混凝土', BrandName: '固岩', EntryNumber: '36' }

const application = (
  fields: Partial<MaterialAcceptanceModel> = {},
  lines: Partial<MaterialAcceptanceItem>[] = [line],
) => ({
  MaterialAcceptance: {
    ProjectID,
    MaterialTypeID: leaf.MaterialTypeID,
    ContractorsID: unit.ContractorsID,
    RecipientID: accountOf(CONTRACTOR),
    SupervisorID: accountOf(SUPERVISOR),
    ConstructionID: accountOf(OWNER),
    PlanDate: '2026-05-01',
    SupplyCategoryType: 2,
    ...fields,
  },
  MaterialAcceptanceItemList: lines,
})

let id: string
const record = () => store.table(materialAcceptances).get(id)!
const step = (fields: object = {}, Content = '') => ({
  MaterialAcceptanceTracking: { MaterialAcceptanceID: id, Content },
  MaterialImagesList: [],
  ...fields,
})
const arrival = (ReceiptNumber: unknown = 31.5, note = '') =>
  step({ MaterialAcceptanceItemList: record().ItemList.map((item) => ({ ...item, ReceiptNumber })) }, note)
const edit = (fields: object = {}, lines?: Partial<MaterialAcceptanceItem>[]) =>
  application({ ...record(), ...fields }, lines ?? record().ItemList)
const waiting = () =>
  store
    .table(userTasks)
    .where({ BusinessTableID: id, Status: 1 })
    .map(({ AccountID }) => AccountID)

/** Takes the steps one after the other, and expects each to succeed. */
async function walk(...steps: [who: string, action: string, content?: object | string][]) {
  for (const [who, action, content = step()] of steps) {
    expect([action, await send(who, action, content)]).toMatchObject([action, { State: 1 }])
  }
}

beforeEach(async () => {
  id = (await send<string>(CONTRACTOR, 'Create', application())).PostContent
})

it('when two colleagues confirm the same arrival, the second is refused and told who was first', async () => {
  expect(waiting()).toEqual([accountOf(CONTRACTOR)])
  await walk([COLLEAGUE, 'ArrivalConfirm', arrival()])
  // The colleague's confirmation has also closed the to-do of the named recipient.
  expect(waiting()).toEqual([accountOf(SUPERVISOR)])
  const late = await send(CONTRACTOR, 'ArrivalConfirm', arrival())
  expect([late.State, late.Msg]).toEqual([2, expect.stringMatching(/^马晓东已于.*材料已到货$/)])
  expect(record()).toMatchObject({ Status: 2, ItemList: [{ EntryNumber: 36, ReceiptNumber: 31.5 }] })
})

it('a batch that fails leaves the site, and its next delivery is a new record', async () => {
  await walk(
    [CONTRACTOR, 'ArrivalConfirm', arrival()],
    [SUPERVISOR, 'FirstTestQualific', step({ IsPass: false })],
    [OWNER, 'AcceptanceNotPass', step({ IsExit: 1 })],
  )
  expect([record().Status, waiting()]).toEqual([7, []])
  const again = () => send<string>(CONTRACTOR, 'ReSupply', id, 'tap')
  const { PostContent: next } = await again()
  expect((await again()).PostContent).toBe(next)
  expect(store.table(materialAcceptances).get(next)).toMatchObject({
    Status: 1,
    TrackList: [],
    ItemList: [{ EntryNumber: 36, ReceiptNumber: null }],
    AcceptanceName: expect.stringContaining('第2批'),
  })
})

it('a laboratory test begins with the arrival of the batch, and ends when a step no longer requires it', async () => {
  await walk([SUPERVISOR, 'UpdateInspection', id])
  expect(record()).toMatchObject({ IsInspection: true, InspectionStatus: null })
  await walk([CONTRACTOR, 'ArrivalConfirm', arrival()])
  expect(record()).toMatchObject({ IsInspection: true, InspectionStatus: 1 })
  await walk([SUPERVISOR, 'FirstTestQualific', step({ IsPass: true, IsInspection: false })])
  expect(record()).toMatchObject({ Status: 3, IsInspection: false, InspectionStatus: null })
  await walk([OWNER, 'UpdateInspection', id])
  expect(waiting()).toEqual([accountOf(SUPERVISOR), accountOf(OWNER)])
  await walk(
    [OWNER, 'AcceptancePass', step({ IsAcceptance: '1' })],
    [SUPERVISOR, 'Inspection', step({ IsInspection: 2 })],
    [OWNER, 'Inspection', step({ IsInspection: 3 })],
  )
  expect(record()).toMatchObject({ Status: 6, InspectionStatus: 3 })
  expect(await send(SUPERVISOR, 'UpdateInspection', id)).toMatchObject({ State: 2 })
})

it('a failed laboratory test does not change the status of a batch that has left the site', async () => {
  await walk(
    [CONTRACTOR, 'ArrivalConfirm', arrival()],
    [OWNER, 'UpdateInspection', id],
    [SUPERVISOR, 'FirstTestQualific', step({ IsPass: true })],
    [OWNER, 'AcceptancePass', step({ IsAcceptance: '2' })],
    [SUPERVISOR, 'Inspection', step({ IsInspection: 3 })],
  )
  expect(record()).toMatchObject({ Status: 7, InspectionStatus: 3 })
})

it('an edit that was begun before the arrival keeps the received quantities and the recipient', async () => {
  const begun = edit({ UsePart: '地下室', RecipientID: accountOf(COLLEAGUE) }, [
    { ...record().ItemList[0], EntryNumber: '40' },
    line,
  ])
  await walk([CONTRACTOR, 'ArrivalConfirm', arrival()])
  expect(await send(CONTRACTOR, 'Update', begun)).toMatchObject({ State: 2 })
  await walk([OWNER, 'Update', begun])
  expect(record()).toMatchObject({
    Status: 2,
    UsePart: '地下室',
    RecipientID: accountOf(CONTRACTOR),
    ItemList: [
      { EntryNumber: 40, ReceiptNumber: 31.5 },
      { EntryNumber: 36, ReceiptNumber: null },
    ],
  })
})

it('when two colleagues each add a line, both lines stay', async () => {
  const [begun, other] = [
    edit({}, [...record().ItemList, line]),
    edit({}, [...record().ItemList, { ...line, BrandName: '北岭' }]),
  ]
  await walk([COLLEAGUE, 'Update', other], [CONTRACTOR, 'Update', begun])
  expect(record().ItemList.map(({ BrandName }) => BrandName)).toEqual(['固岩', '固岩', '北岭'])
})

it('a removed line disappears, and the names of people come from their accounts', async () => {
  await walk([
    CONTRACTOR,
    'Update',
    edit({ SupervisorName: 'somebody' }, [
      { ...record().ItemList[0], IsDeleted: true },
      { ...line, BrandName: '北岭' },
    ]),
  ])
  const { PostContent } = await send<MaterialAcceptanceRecord>(SUPERVISOR, 'Getpr_MaterialAcceptanceModel', id)
  expect(PostContent).toMatchObject({
    MaterialAcceptanceModel: { SupervisorName: '陈立群' },
    ItemList: [{ BrandName: '北岭' }],
  })
})

it.each<[string, who: string, action: string, content: () => unknown]>([
  ['an application without an acceptor', CONTRACTOR, 'Create', () => application({ ConstructionID: null })],
  ['a negative quantity', CONTRACTOR, 'Create', () => application({}, [{ ...line, EntryNumber: '-1' }])],
  ['more than was planned', CONTRACTOR, 'ArrivalConfirm', () => arrival(36.1)],
  ['a step of another organisation', SUPERVISOR, 'ArrivalConfirm', () => arrival()],
  ['a step before its time', SUPERVISOR, 'FirstTestQualific', () => step({ IsPass: true })],
  ['a void by the contractor', CONTRACTOR, 'Cancel', () => step()],
  ['persons named by another firm', SUPERVISOR, 'UpdateInfo', () => record()],
])('%s is refused with a reason', async (_case, who, action, content) => {
  const before = [store.table(materialAcceptances).all().length, record()]
  expect(await send(who, action, content())).toMatchObject({ State: 2, Msg: expect.stringMatching(/./) })
  expect([store.table(materialAcceptances).all().length, record()]).toEqual(before)
})

it('an edit or a step that is sent again after a lost response replaces its first version, until another step has followed', async () => {
  const lines = record().ItemList
  await send(CONTRACTOR, 'Update', edit({ UsePart: '地下室' }, [...lines, line]), 'form')
  await send(CONTRACTOR, 'Update', edit({ UsePart: '屋面' }, lines), 'form')
  expect(record()).toMatchObject({ UsePart: '屋面', ItemList: lines })
  await send(CONTRACTOR, 'ArrivalConfirm', arrival(30, '缺一车'), 'tap')
  await send(CONTRACTOR, 'ArrivalConfirm', arrival(36, '已补齐'), 'tap')
  const now = { ItemList: [{ ReceiptNumber: 36 }], TrackList: [{ TrackingModel: { Content: '已补齐' } }] }
  expect(record()).toMatchObject(now)
  await walk([SUPERVISOR, 'ReInspection'])
  await send(CONTRACTOR, 'ArrivalConfirm', arrival(1), 'tap')
  expect(record()).toMatchObject({ Status: 1, ItemList: now.ItemList, TrackList: [...now.TrackList, {}] })
})

it('a filter by a material class includes its subclasses, and empty texts filter nothing', async () => {
  const list = async (filter: object) =>
    (
      await send<{ TotalItems: number; Items: { MaterialAcceptanceID: string }[] }>(OWNER, 'GetPageList', {
        OrderBy: 'CreateTime desc',
        ProjectID,
        IsDeleted: false,
        ...filter,
      })
    ).PostContent
  const all = (await list({})).TotalItems
  expect((await list({ AcceptanceName: '', SupervisorID: '', Status: '', MaterialTypeID: '' })).TotalItems).toBe(all)
  const below = await list({ MaterialTypeID: leaf.ParentID, Status: '1' })
  expect(below.Items.map((item) => item.MaterialAcceptanceID)).toContain(id)
  expect(below.TotalItems).toBeLessThan(all)
})

it('the tabs of a user list what waits for his firm, what he has done and what was copied to him', async () => {
  const has = async (who: string, tab: number) =>
    (
      await send<{ Items: { MaterialAcceptanceID: string }[] }>(who, 'GetMaterialAcceptancePage', tab)
    ).PostContent.Items.some((item) => item.MaterialAcceptanceID === id)
  await walk(
    [CONTRACTOR, 'Update', edit({ CcAccountStr: accountOf(COLLEAGUE) })],
    [CONTRACTOR, 'ArrivalConfirm', arrival()],
  )
  expect([
    await has(SUPERVISOR, 1),
    await has(CONTRACTOR, 1),
    await has(CONTRACTOR, 2),
    await has(COLLEAGUE, 3),
  ]).toEqual([true, false, true, true])
  expect(
    store
      .table(sentMessages)
      .where({ AccountID: accountOf(COLLEAGUE) })
      .map(({ message }) => message.ID),
  ).toContain(id)
})

it('a subcontractor who is named as recipient confirms a delivery, though he may not apply for one', async () => {
  const FOREMAN = '13800000004'
  const { ContractorsID } = store
    .table(contractors)
    .where({ ProID: ProjectID })
    .find(({ ContractorsName }) => ContractorsName.startsWith('澄湾'))!
  const wish = application({ ContractorsID, RecipientID: accountOf(FOREMAN) })
  expect((await send(FOREMAN, 'Create', wish)).State).toBe(7)
  id = (await send<string>(CONTRACTOR, 'Create', wish)).PostContent
  await walk([FOREMAN, 'ArrivalConfirm', arrival()])
  expect(record().Status).toBe(2)
})
