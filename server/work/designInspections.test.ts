import { expect, it } from 'vitest'
import { DESIGN_PROBLEM_STATUS, DESIGN_PROBLEM_STEP } from '../../src/services/designInspection/actions'
import type { DesignProblemAnswer, DesignProblemModel } from '../../src/services/designInspection/records'
import { CONTRACTOR, OWNER, SampleCompany } from '../../tests/support/sampleCompany'
import { sampleId } from '../company/records'
import { timeWithSlashes } from '../times'
import { designBatches, designProblems, createDesignProblemInTimeCheck } from './designInspections'
import { TaskStatus, userTasks } from './tasks'

const [MANAGER, GROUP, FOREMAN] = ['13800000005', '13800000006', '13800000004']
const { OPEN, RECTIFIED, CLOSED, UNASSIGNED, VOID } = DESIGN_PROBLEM_STATUS
const { COMMUNICATE, REPLY, AGREE, DISAGREE, EDIT } = DESIGN_PROBLEM_STEP

const company = await SampleCompany.create()
const { store, accountOf: idOf } = company
const ask = company.sender('DesignInspectionCheckProblem')

const batch = store.table(designBatches).get(sampleId('current design batch'))!
const photo = { FileUrl: 'UploadFiles/photos/crack-1.jpg' }

const model = (text: string) => ({
  DesignInspectionBatchID: batch.DesignInspectionBatchID,
  Status: 1,
  ProblemDescription: text,
  Solution: '移位',
  Position: '样板房',
  RectificationType: 1,
  RectificationDate: '2099-01-06',
  PrincipalID: idOf(CONTRACTOR),
  PrincipalName: '高建军',
  PrincipalOrgID: '',
  RetestID: idOf(MANAGER),
  RetestName: '沈佳宁',
  RetestOrgID: '',
  CcAccountStr: idOf(GROUP),
})

async function register(text: string, images: object[] = [photo], key?: string) {
  const body = { CheckProblemModel: model(text), BaseInfoModel: { ProblemImagesList: images } }
  return (await ask<string>(OWNER, 'Create', body, key)).PostContent
}

const recordOf = async (id: string) =>
  (await ask<DesignProblemAnswer>(OWNER, 'GetDesignInspectionCheckProblemInfos', id)).PostContent
const release = (who: string, ...ids: string[]) => ask(who, 'BatchUpdateProblemToRectifiedProblem', ids)
const step = (who: string, id: string, ProblemTrackingType: number, images = [photo]) =>
  ask(who, 'BatchCreateTrack', [
    {
      ProblemTracking: { DesignInspectionCheckProblemID: id, ProblemTrackingType, Content: '……' },
      ProblemImagesList: images,
    },
  ])
const hand = (who: string, to: string, ids: string[], key?: string) =>
  ask(
    who,
    'BathReAssignPrincipaler',
    ids.map((id) => ({
      DesignInspectionCheckProblemID: id,
      PrincipalID: idOf(to),
      PrincipalName: '田小满',
      PrincipalOrgID: 'o',
    })),
    key,
  )

const statusOf = (id: string) => store.table(designProblems).get(id)!.Status
/** Accounts with an open to-do for the problem. */
const asked = (id: string) =>
  store
    .table(userTasks)
    .where({ BusinessTableID: id, Status: TaskStatus.open })
    .map((task) => task.AccountID)

/** IDs of the changed and of the deleted problems that a phone gets when it last synchronised at `since`. */
async function news(who: string, since: number) {
  const wish = { Type: 1, ProjectGuidList: ['dsCheckProblem'], UpdateTime: timeWithSlashes(since) }
  const [info, gone] = [
    await ask<{ CheckProblemModelList: DesignProblemModel[] }>(who, 'SyncCheckProblemInfoList', wish),
    await ask<string[]>(who, 'SyncCheckProblemDeleteInfoList', wish),
  ]
  return [
    info.PostContent.CheckProblemModelList.map((problem) => problem.DesignInspectionCheckProblemID),
    gone.PostContent,
  ]
}

it('a problem passes from its release to its end, and only one person at a time has a to-do', async () => {
  const since = Date.now() - 1000
  const id = await register('玄关柜与电箱冲突')
  expect([statusOf(id), asked(id)]).toEqual([UNASSIGNED, []])
  await release(MANAGER, id)
  expect([statusOf(id), asked(id)]).toEqual([OPEN, [idOf(CONTRACTOR)]])
  expect(await news(CONTRACTOR, since)).toEqual([[id], []])

  // The new principal's firm has no part in design inspections.
  await hand(CONTRACTOR, FOREMAN, [id])
  expect(asked(id)).toEqual([idOf(FOREMAN)])
  expect(await news(CONTRACTOR, since)).toEqual([[], [id]])
  expect(await step(CONTRACTOR, id, REPLY)).toMatchObject({
    State: 2,
    Msg: expect.stringMatching(/^“玄关柜与电箱冲突”：高建军已于.+编辑记录$/),
  })
  await step(FOREMAN, id, REPLY)
  expect([statusOf(id), asked(id)]).toEqual([RECTIFIED, [idOf(MANAGER)]])
  await step(MANAGER, id, DISAGREE)
  expect([statusOf(id), asked(id)]).toEqual([OPEN, [idOf(FOREMAN)]])
  await step(FOREMAN, id, REPLY)
  await step(MANAGER, id, AGREE)
  expect([statusOf(id), asked(id)]).toEqual([CLOSED, []])
  expect(await news(FOREMAN, since)).toEqual([[], [id]])

  const handled = async (who: string, Type: number) =>
    (
      await ask<{ Items: DesignProblemModel[] }>(who, 'GetPage', { Type, OrderBy: 'CreateTime desc' })
    ).PostContent.Items.some((problem) => problem.DesignInspectionCheckProblemID === id)
  expect([
    await handled(FOREMAN, 2),
    await handled(GROUP, 2),
    await handled(GROUP, 3),
    await handled(OWNER, 3),
  ]).toEqual([true, false, true, false])
})

it.each<[what: string, status: number, act: (id: string) => ReturnType<typeof ask>]>([
  ['a release without the right', UNASSIGNED, (id) => release(CONTRACTOR, id)],
  ['a message before the release', UNASSIGNED, (id) => step(OWNER, id, COMMUNICATE)],
  ['a reply by another user', OPEN, (id) => step(OWNER, id, REPLY)],
  ['a reply without a photo', OPEN, (id) => step(CONTRACTOR, id, REPLY, [])],
  ['an agreement before the reply', OPEN, (id) => step(MANAGER, id, AGREE)],
  ['voiding without the right', OPEN, (id) => step(OWNER, id, 6)],
  ['a transfer by another user', OPEN, (id) => hand(OWNER, FOREMAN, [id])],
  ['an invented step', OPEN, (id) => step(CONTRACTOR, id, EDIT)],
  [
    'a change after the release',
    OPEN,
    (id) =>
      ask(OWNER, 'UpdateProblem', {
        CheckProblemModel: { ...model('新'), DesignInspectionCheckProblemID: id },
        BaseInfoModel: { ProblemImagesList: [photo] },
      }),
  ],
])('%s is refused', async (_what, status, act) => {
  const id = await register('标高不符')
  if (status === OPEN) await release(OWNER, id)
  const before = await recordOf(id)
  expect((await act(id)).State).not.toBe(1)
  expect(await recordOf(id)).toEqual(before)
})

it('several problems are released or handed over together or not at all, and the refusal names the changed problem', async () => {
  const [first, second] = [await register('一'), await register('二')]
  await step(MANAGER, second, 6)
  expect(await release(OWNER, first, second)).toMatchObject({
    State: 2,
    Msg: expect.stringMatching(/^“二”：沈佳宁已于.+作废问题$/),
  })
  expect([statusOf(first), statusOf(second)]).toEqual([UNASSIGNED, VOID])
  // The response was lost, and the request is repeated, after another user has sent a message about the problem.
  const releaseFirst = () => ask(OWNER, 'BatchUpdateProblemToRectifiedProblem', [first], 'release')
  await releaseFirst()
  await step(CONTRACTOR, first, COMMUNICATE)
  expect((await releaseFirst()).State).toBe(1)
  expect((await hand(CONTRACTOR, FOREMAN, [first, second])).State).toBe(2)
  expect(asked(first)).toEqual([idOf(CONTRACTOR)])
})

it('an edited problem keeps, loses and gains exactly the pictures that the request names', async () => {
  const id = await register(
    '三',
    ['a', 'b'].map((FileUrl) => ({ FileUrl })),
  )
  const pictures = async () =>
    (await recordOf(id)).BaseInfoModel!.flatMap(({ ProblemImagesList }) => ProblemImagesList!)
  const [kept, removed] = await pictures()
  const { CheckProblemModel } = await recordOf(id)
  const marker = { DesignInspectionCheckProblemImgID: removed!.DesignInspectionCheckProblemImgID, IsDeleted: 1 }
  const body = {
    CheckProblemModel: { ...CheckProblemModel, Solution: '改' },
    BaseInfoModel: { ProblemImagesList: [{ FileUrl: 'c' }, kept, marker] },
  }
  for (let time = 0; time < 2; time++) expect((await ask(OWNER, 'UpdateProblem', body, 'edit')).State).toBe(1)
  expect((await pictures()).map(({ FileUrl }) => FileUrl)).toEqual(['a', 'c'])
  expect((await recordOf(id)).CheckProblemModel).toMatchObject({
    Solution: '改',
    ImgUrl: 'c',
    RectificationDate: '2099/01/06 00:00:00',
  })
  // The response was lost. The user finds "c" in the problem, and adds "d".
  const found = { ...body, BaseInfoModel: { ProblemImagesList: [...(await pictures()), { FileUrl: 'd' }] } }
  await ask(OWNER, 'UpdateProblem', found, 'edit')
  expect((await pictures()).map(({ FileUrl }) => FileUrl)).toEqual(['a', 'c', 'd'])
})

it('a problem that is sent again after a lost response is registered once, even in a batch that was closed meanwhile', async () => {
  store.change(() => store.table(designBatches).update(batch.DesignInspectionBatchID, { IsClosed: true }))
  const id = await register('四', [photo], 'form')
  expect(await register('四，补充', [photo], 'form')).toBe(id)
  expect((await recordOf(id)).CheckProblemModel.ProblemDescription).toBe('四，补充')
})

it('the sample batch has the expected numbers of counted, closed and punctual problems', () => {
  const isTimely = createDesignProblemInTimeCheck(store)
  const problems = store.table(designProblems).where({ DesignInspectionBatchID: sampleId('counted design batch') })
  const counted = problems.filter(({ Status }) => Status !== VOID)
  const closed = counted.filter(({ Status }) => Status === CLOSED)
  expect([problems.length, counted.length, closed.length, closed.filter(isTimely).length]).toEqual([25, 24, 9, 7])
})

it('a transfer that is sent again after the problem was handed on succeeds, and changes nothing', async () => {
  const id = await register('吊顶')
  await release(OWNER, id)
  const again = () => hand(CONTRACTOR, FOREMAN, [id], 'lost')
  expect([await again(), await again()]).toMatchObject([{ State: 1 }, { State: 1 }])
  await hand(FOREMAN, GROUP, [id])
  expect([(await again()).State, store.table(designProblems).get(id)!.PrincipalID]).toEqual([
    1,
    company.accountOf(GROUP),
  ])
})

it('the manager of a region is offered only that region, and users of the group all regions, also without a project', async () => {
  const regionsOf = async (who: string) =>
    (await company.sender('Org')<{ name: string }[]>(who, 'GetAutoRegionOrgList', null)).PostContent.map(
      ({ name }) => name,
    )
  expect(await regionsOf(MANAGER)).toEqual(['华东区域'])
  expect(await regionsOf(GROUP)).toContain('西北区域（禁用）')
})
