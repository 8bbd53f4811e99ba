/*
 * Plays an inspection batch through the requests that clients send: creating, scoring, submitting
 * classes, finishing, reopening and closing. The sample company and its store are shared by all
 * tests, while a new batch with scores is created before each one. The small helpers look up
 * template records by name and read the current batch at the time they are called. Besides the
 * responses, the tests look into the store to see that a refusal changes nothing and that messages
 * go out once.
 */
import { beforeEach, expect, it } from 'vitest'
import type { InspectionBatchFields, InspectionBatchModel } from '../../src/services/specialInspection/records'
import {
  CONTRACTOR as MANAGER,
  OWNER as COLLEAGUE,
  SampleCompany,
  SUPERVISOR as INSPECTOR,
} from '../../tests/support/sampleCompany'
import { inspectionTemplateClasses, inspectionItems, inspectionTemplates } from '../dictionaries/records'
import { inspectionBatches } from './specialInspection'
import { sentMessages } from './tasks'

const COPIED = '13800000006'

const company = await SampleCompany.create()
const { store, accountOf: idOf, project } = company
const ask = company.sender('InspectionBatch')
/**
 * The same as `ask`, but with the batch as the default type of the response, as most actions used
 * here return it.
 */
const send = <Content = InspectionBatchModel>(...[who, action, content, key]: Parameters<typeof ask>) =>
  ask<Content>(who, action, content, key)

/**
 * Whether a batch has scores follows from its template, so the tests choose the template by this
 * flag.
 */
const templateOf = (IsOpenScore: boolean) => store.table(inspectionTemplates).where({ IsOpenScore })[0]!

/**
 * The batch has two inspectors, a project manager and one person who gets a copy. The tests on
 * permissions and messages depend on these four having different roles.
 */
const wish = (IsOpenScore: boolean): Partial<InspectionBatchFields> => ({
  ProID: project.ProID,
  InspectionBatchName: '评估',
  InspectionTemplateID: templateOf(IsOpenScore).InspectionTemplateID,
  PrincipalID: [INSPECTOR, COLLEAGUE].map(idOf).join(),
  PrincipalName: '陈立群,周敏',
  PersonLiableID: idOf(MANAGER),
  PersonLiableName: '高建军',
  CheckType: 3,
  CcAccountStr: idOf(COPIED),
})

/**
 * Looks in the template with scores, which is the one that `batch` uses.
 */
const classNamed = (InspectionTemplateChildName: string) =>
  store
    .table(inspectionTemplateClasses)
    .where({ InspectionTemplateID: templateOf(true).InspectionTemplateID, InspectionTemplateChildName })[0]!
const itemNamed = (part: string, CheckItemName: string) =>
  store
    .table(inspectionItems)
    .where({ InspectionTemplateChildID: classNamed(part).InspectionTemplateChildID, CheckItemName })[0]!

/**
 * Replaced before each test, so helpers that use it must not be called while the tests are still
 * being defined.
 */
let batch: InspectionBatchModel
const ofClass = (part: string) => ({
  InspectionBatchID: batch.InspectionBatchID,
  InspectionTemplateChildID: classNamed(part).InspectionTemplateChildID,
})
/**
 * An item without a deduction is qualified: 0 gives true, 5 gives false.
 */
const score = (part: string, name: string, Deduction: number) => ({
  ...ofClass(part),
  InspectionCheckItemID: itemNamed(part, name).InspectionCheckItemID,
  Deduction,
  IsQualified: !Deduction,
})
/**
 * The numbers are sent as texts, as from input fields. The server has to store them as 3.2 and
 * -0.75.
 */
const overview = () => ({
  InspectionBatchModel: {
    InspectionBatchID: batch.InspectionBatchID,
    ConstructionArea: '3.2',
    FractionalFloating: '-0.75',
  },
  InspectionBatchImgList: [],
})
const stored = () => store.table(inspectionBatches).get(batch.InspectionBatchID)!

beforeEach(async () => {
  batch = (await send(INSPECTOR, 'Create', wish(true))).PostContent
})

it('a batch that is sent again under its key is stored once, with its changes', async () => {
  const first = await send(INSPECTOR, 'Create', wish(false), 'form')
  // The same key with an added note: the ID must stay that of the first batch, and the note must
  // arrive.
  const again = await send(INSPECTOR, 'Create', { ...wish(false), Note: '雨季' }, 'form')
  expect(again.PostContent).toMatchObject({
    InspectionBatchID: first.PostContent.InspectionBatchID,
    Note: '雨季',
    IsOpenScore: false,
  })
})

it('a batch with scores refuses another template, but takes other changes', async () => {
  // Passing false picks the other template and passing true the present one. The note is changed
  // in both cases.
  const edit = (isScored: boolean) =>
    send(INSPECTOR, 'Update', { ...wish(isScored), Note: '雨季', InspectionBatchID: batch.InspectionBatchID })
  // A single result is enough to tie the batch to its template.
  await send(INSPECTOR, 'RegistrationScore', score('资料管理', '施工方案', 5))
  // The entries are evaluated in order, so `stored()` is read after both edits. It shows the note
  // of the second edit and the template that the first one failed to replace.
  expect([(await edit(false)).Msg, (await edit(true)).State, stored()]).toMatchObject([
    '该批次已有评分，不能更换模板',
    1,
    { Note: '雨季', IsOpenScore: true },
  ])
})

const MEASURING = '实测实量'
const MUST_CHECK = '实体质量'

// The contents are functions because this table is built before `beforeEach` has created a batch.
// The colleague is missing among the refused users, since he is an inspector too.
it.each<[name: string, who: string, action: string, content: () => unknown, reason: string]>([
  ['a score by another user', MANAGER, 'RegistrationScore', () => score('资料管理', '施工方案', 5), '只有检查人'],
  [
    'a change by another user',
    COPIED,
    'Update',
    () => ({ ...wish(true), InspectionBatchID: batch.InspectionBatchID }),
    '只有检查人',
  ],
  ['closing by another user', MANAGER, 'Close', () => batch.InspectionBatchID, '只有检查人'],
  ['a class with items that must be checked', INSPECTOR, 'Complete', () => ofClass(MUST_CHECK), '所有检查项必须检查'],
  ['finishing with open classes', INSPECTOR, 'InspectionBatchComplete', overview, '分类未全部提交'],
])('%s is refused', async (_name, who, action, content, reason) => {
  const before = stored()
  expect(await send(who, action, content())).toMatchObject({ State: 2, Msg: expect.stringContaining(reason) })
  // Compares by identity: the table must still hold the very same record, not an equal copy that
  // was written anew.
  expect(stored()).toBe(before)
})

it('a class is scored as on the phone, and takes no scores between its submission and its revocation', async () => {
  const measure = (name: string, Total: number, Burst: number) =>
    send(INSPECTOR, 'RegistrationMeasureScore', {
      InspectionBatchMeasureDetailModel: { ...score(MEASURING, name, 0), Total, Burst },
      InspectionBatchMeasureImgList: [],
    })
  await measure('垂直度', 20, 20)
  // Measures the same item again. This result replaces the first one, as the list of two results
  // further down shows.
  await measure('垂直度', 23, 7)
  // All 9 points burst, which gives this item a score of 0.
  await measure('平整度', 9, 9)
  const submit = () => send<{ InspectionBatchChildID: string }>(INSPECTOR, 'Complete', ofClass(MEASURING))
  const submitted = await submit()
  // Of 23 points 7 burst, so 16 are left, and 16 / 23 is about 69.6 percent.
  expect(submitted.PostContent).toMatchObject({ Status: 2, TotalScore: 69.6, Weights: 25 })
  // A repeated submission returns the stored state instead of an error.
  expect(await submit()).toEqual(submitted)
  // Without any burst this would raise the score, so the 0 that is read after the revocation
  // proves that nothing was stored.
  expect(
    await send(COLLEAGUE, 'RegistrationMeasureScore', {
      InspectionBatchMeasureDetailModel: { ...score(MEASURING, '平整度', 0), Total: 9, Burst: 0 },
    }),
  ).toMatchObject({ State: 2, Msg: '该分类的评分已提交，请先撤销评分' })
  const { InspectionBatchChildID } = submitted.PostContent
  // Any inspector may revoke a class, even one that a colleague has submitted. The request needs
  // no batch ID, as the state of the class leads to the batch.
  expect(await send(COLLEAGUE, 'Cancel', { InspectionBatchChildID })).toMatchObject({ PostContent: { Status: 1 } })
  const results = await send(COLLEAGUE, 'GetInspectionBatchChildInfo', ofClass(MEASURING))
  // Revoking opens the class again but keeps its results.
  expect(results.PostContent).toMatchObject({
    InspectionBatchMeasureDetailList: [
      { Total: 23, Score: 10.44 },
      { Total: 9, Score: 0 },
    ],
  })
})

/**
 * Messages from other tests stay in the shared store, so they are told apart by the ID of the
 * batch.
 */
const newsFor = (Mobile: string) =>
  store
    .table(sentMessages)
    .where({ AccountID: idOf(Mobile) })
    .filter(({ message }) => message.Code === 8 && message.ID === batch.InspectionBatchID).length

it('a finished batch has its score without the bonus, notifies its people once, and lets no class be revoked', async () => {
  // This class must be checked completely, so it could not be submitted without a result for each
  // of these items. The other classes are submitted without results.
  for (const name of ['混凝土外观', '构件截面尺寸', '外窗淋水', '卫生间闭水']) {
    await send(INSPECTOR, 'RegistrationScore', score(MUST_CHECK, name, 0))
  }
  const classes = store.table(inspectionTemplateClasses).where({ InspectionTemplateID: batch.InspectionTemplateID })
  for (const { InspectionTemplateChildName } of classes)
    await send(INSPECTOR, 'Complete', ofClass(InspectionTemplateChildName))
  const finish = () => send(INSPECTOR, 'InspectionBatchComplete', overview())
  // The total stays 25 and is not lowered to 24.25 by the -0.75, which is stored next to it.
  expect(await finish()).toMatchObject({
    PostContent: {
      InspectionBatchModel: { Status: 2, TotalScore: 25, ConstructionArea: 3.2, FractionalFloating: -0.75 },
    },
  })
  // Finishing again is accepted, but must not send the messages a second time.
  await finish()
  // The project manager and the person with the copy get one message each. The colleague is an
  // inspector and gets none.
  expect([MANAGER, COPIED, COLLEAGUE].map(newsFor)).toEqual([1, 1, 0])
  const {
    InspectionBatchChildList: [state],
  } = (
    await send<{ InspectionBatchChildList: object[] }>(INSPECTOR, 'GetInspectionBatchChildInfo', ofClass(MUST_CHECK))
  ).PostContent
  // A class stays submitted as long as its batch is finished. The batch has to be reopened first,
  // as in the next step.
  expect(await send(INSPECTOR, 'Cancel', state)).toMatchObject({ State: 2, Msg: '请先取消批次评分' })
  expect(await send(INSPECTOR, 'InspectionBatchCancel', { InspectionBatchID: batch.InspectionBatchID })).toMatchObject({
    PostContent: { Status: 1 },
  })
})

/**
 * Type 0 lists batches that an inspector still has to do, 1 those he has done, and 2 those a user
 * gets a copy of.
 */
const listed = async (Mobile: string, Type: number) => {
  const filter = { Type, IsOpenScore: true, IsClosed: false, IsDeleted: false, OrderBy: 'CreateTime desc' }
  const { PostContent } = await send<InspectionBatchModel[]>(Mobile, 'GetMyInspectionBatchList', filter)
  return PostContent.some(({ InspectionBatchID }) => InspectionBatchID === batch.InspectionBatchID)
}

it.each([
  ['an inspector', INSPECTOR, [true, false, false]],
  ['a user who gets a copy', COPIED, [false, false, true]],
  ['the project manager, who has nothing to do yet,', MANAGER, [false, false, false]],
])('%s finds the batch in the right list', async (_who, who, lists) => {
  expect(await Promise.all([0, 1, 2].map((type) => listed(who, type)))).toEqual(lists)
})

it('an inspector finds a finished batch in his list of done ones, and a closed batch in none', async () => {
  // Sets the status directly in the store, which spares the test from submitting every class.
  store.change(() => store.table(inspectionBatches).update(batch.InspectionBatchID, { Status: 2 }))
  expect(await Promise.all([0, 1].map((type) => listed(INSPECTOR, type)))).toEqual([false, true])
  await send(INSPECTOR, 'Close', batch.InspectionBatchID)
  expect(await listed(INSPECTOR, 1)).toBe(false)
})

it('a finished batch cannot be reopened once a colleague has closed it', async () => {
  const { InspectionBatchID } = batch
  store.change(() => store.table(inspectionBatches).update(InspectionBatchID, { Status: 2 }))
  await send(COLLEAGUE, 'Close', InspectionBatchID)
  // State 8 instead of the usual 2 tells the client that somebody else has already dealt with the
  // batch.
  expect(await send(INSPECTOR, 'InspectionBatchCancel', { InspectionBatchID })).toMatchObject({
    State: 8,
    Msg: '该批次已关闭',
  })
})
