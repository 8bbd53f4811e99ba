import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { http, installRequestLayer } from '@/app/request'
import { DBUtils } from '@/db'
import {
  type CheckBatch,
  CheckBatchService,
  CheckProblemService,
  type LocalProblem,
  type LocalProblemStep,
  ProblemRecordService,
  ProblemTrackingService,
} from '.'

/** Other areas and other servers rely on these requests and return values. */

const ANSWER = { answered: true }
let request: [path: string, content: unknown] | undefined

installRequestLayer({ returnToLogin: () => Promise.resolve() })

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  request = undefined
  http.defaults.adapter = (config) => {
    const { PostContent, postContent = PostContent } = JSON.parse(config.data as string) as Record<string, unknown>
    request = [config.url!.split('/').slice(-2).join('/'), postContent]
    const data = JSON.stringify({ State: 1, PostContent: ANSWER })
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
})

const problem: LocalProblem = {
  saveLocalTime: 'draft',
  ProID: 'here',
  ProblemType: 1,
  Status: 1,
  CreateTime: 0,
  pics: [],
}
const step = (ProblemTrackingType: string) =>
  ({ saveLocalTime: 'step', CheckProblemID: 'wall', ProblemTrackingType, Content: '好', pics: [] }) as LocalProblemStep
const stepBody = (ProblemTrackingType: string | number) => ({
  ProblemTrackingModel: { CheckProblemID: 'wall', Content: '好', ProblemTrackingType },
  ProblemTrackingImgList: [],
})
const batch = { CheckBatchID: '', CheckBatchName: '雨季' } as CheckBatch
const deadline = { CheckProblemID: 'wall', RectificationDate: '2026/12/25 23:59:59', Content: '' }

async function removeDraft() {
  await CheckProblemService.updateInsert(problem, { saveLocalTime: 'draft' })
  return CheckProblemService.deleteDraf({ saveLocalTime: 'draft' })
}

it.each<[string, () => Promise<unknown>, answer: unknown, request?: [path: string, content: unknown]]>([
  ['saving a draft', () => CheckProblemService.updateInsert(problem, { saveLocalTime: 'draft' }), '保存成功！'],
  ['deleting a draft', removeDraft, '删除成功！'],
  [
    'registering a problem',
    () => CheckProblemService.CreateBatchProblem(problem),
    ANSWER,
    ['CheckProblem/BatchCreate', [{ CheckProblemModel: problem, ImgFileList: [] }]],
  ],
  [
    'replying to a problem',
    () => ProblemTrackingService.submitOnline(step('3')),
    undefined,
    ['CheckProblem/PendingRetest', stepBody('3')],
  ],
  [
    'closing a problem',
    () => ProblemTrackingService.submitOnline(step('7')),
    undefined,
    ['CheckProblem/CloseProblem', stepBody(4)],
  ],
  [
    'sending a message at once',
    () => ProblemTrackingService.submitTracking(step('2')),
    ANSWER,
    ['CheckProblem/Communication', { ProblemTrackingModel: step('2') }],
  ],
  ['sending a step of an unknown kind', () => ProblemTrackingService.submitTracking(step('9')), undefined],
  [
    'creating a batch',
    () => CheckBatchService.CreateCheckBatch({ postContent: batch }),
    ANSWER,
    ['CheckBatch/Create', batch],
  ],
  [
    'changing a deadline',
    async () => {
      await ProblemRecordService.CheckProblemUpdateCheckProblemRectificationDate({
        saveLocalTime: 'change',
        ...deadline,
      })
    },
    undefined,
    ['CheckProblem/UpdateCheckProblemRectificationDate', deadline],
  ],
])('%s sends the agreed request and returns the agreed value', async (_, run, answer, expected) => {
  expect(await run()).toEqual(answer)
  expect(request).toEqual(expected)
})
