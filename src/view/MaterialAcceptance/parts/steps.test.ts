import { beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { materialAcceptances } from '../../../../server/work/materialAcceptances'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { MemoryServer } from '../../../../tests/support/memoryServer'
import { OWNER, SampleCompany, SUPERVISOR } from '../../../../tests/support/sampleCompany'
import { EventUtil } from '@/app/events'
import { installRequestLayer, post } from '@/app/request'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import {
  LABORATORY_TEST_STATUS,
  MATERIAL_STATUS,
  type MaterialStepName,
  supervisorCheckDrafts,
} from '@/services/materialAcceptance'
import { findMaterialStepForm, materialStepForms } from './steps'
import { useMaterialStepForm } from './stepSubmission'

const query: Record<string, unknown> = {}
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))

let company: SampleCompany

beforeAll(async () => {
  company = await SampleCompany.create()
  new MemoryServer(company.store)
  installRequestLayer({ returnToLogin: vi.fn() })
})

async function signIn(UserName: string) {
  memoryPhone.reset()
  const { Msg, PostContent } = await post('login', { PostContent: { UserName, Password: 'site2026' } })
  memoryPhone.storage.set('UserToken', JSON.stringify(Msg))
  memoryPhone.storage.set('UserInfo', JSON.stringify(PostContent))
}

const { ARRIVAL, OWNER: AT_OWNER, ACCEPTED, EXIT, LEFT, DOWNGRADED, VOID } = MATERIAL_STATUS
const AT_SUPERVISOR = MATERIAL_STATUS.SUPERVISOR

it.each<[text: string, step: MaterialStepName, who: string, from: number, to: number]>([
  ['验收合格', 'passFirst', SUPERVISOR, AT_SUPERVISOR, AT_OWNER],
  ['验收不合格并申请退场', 'failFirst', SUPERVISOR, AT_SUPERVISOR, EXIT],
  ['验收合格', 'passFinally', SUPERVISOR, AT_SUPERVISOR, ACCEPTED],
  ['验收不合格并申请退场', 'failFinally', SUPERVISOR, AT_SUPERVISOR, EXIT],
  ['打回重新报验', 'sendBack', SUPERVISOR, AT_SUPERVISOR, ARRIVAL],
  ['验收合格', 'accept', OWNER, AT_OWNER, ACCEPTED],
  ['验收不合格 - 退场', 'failWithExit', OWNER, AT_OWNER, LEFT],
  ['验收不合格 - 降级使用', 'failWithDowngrade', OWNER, AT_OWNER, DOWNGRADED],
  ['验收不合格 - 退场', 'agreeToExit', OWNER, EXIT, LEFT],
  ['验收不合格 - 降级使用', 'downgrade', OWNER, EXIT, DOWNGRADED],
  ['作废', 'cancel', OWNER, AT_OWNER, VOID],
])('"%s" (%s) by %s changes the status of a batch from %i to %i', async (text, step, who, from, to) => {
  await signIn(who)
  const table = company.store.table(materialAcceptances)
  const { MaterialAcceptanceID } = table.all()[0]!
  const IsAcceptance = !step.endsWith('Finally')
  company.store.change(() => table.update(MaterialAcceptanceID, { Status: from, IsAcceptance, IsPullSuccess: 0 }))
  const { type, submitType = '' } = materialStepForms[step]!
  const form = findMaterialStepForm(type, String(submitType))!
  expect(form.text).toBe(text)
  const said = { MaterialAcceptanceTracking: { MaterialAcceptanceID, Content: '看过' }, MaterialImagesList: [] }
  await form.send(said, false, step)
  expect(table.get(MaterialAcceptanceID)!.Status).toBe(to)
})

const RUNNING_TEST = { IsInspection: true, InspectionStatus: LABORATORY_TEST_STATUS.FIRST }

/**
 * Opens the form for a step on a batch whose laboratory test is running. With `hasDraft`, the step has a draft that was
 * saved before the test. `send` adds photos and sends the step, and returns the batch.
 */
async function openDuringTest(step: MaterialStepName, who: string, Status: number, hasDraft: boolean) {
  await signIn(who)
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const table = company.store.table(materialAcceptances)
  const { MaterialAcceptanceID: id } = table.all()[0]!
  const IsAcceptance = step !== 'passFinally'
  company.store.change(() => table.update(id, { Status, IsAcceptance, ...RUNNING_TEST }))
  const { type, submitType } = materialStepForms[step]!
  Object.assign(query, { id, type, submitType: String(submitType), IsInspection: hasDraft ? undefined : 'true' })
  const draft = { MaterialAcceptanceID: id, type, submitType: String(submitType), content: '看过', IsInspection: false }
  const read = vi.spyOn(supervisorCheckDrafts, 'open').mockRejectedValue(new Error('no draft'))
  if (hasDraft) read.mockResolvedValue({ ...draft, pics: [], imgTree: [] })
  vi.spyOn(supervisorCheckDrafts, 'remove').mockResolvedValue(undefined)
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([])
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { form } = scope.run(useMaterialStepForm)!
  await vi.waitUntil(() => form.ready)
  const { values } = form
  async function send() {
    for (const photos of [values.pics, ...values.imgTree.map(({ imgs }) => imgs)])
      photos.push({ source: '_doc/steel.jpg' } as never)
    await form.submit()
    return table.get(id)
  }
  return { values, send }
}

it.each<[string, step: MaterialStepName, who: string, from: number, to: number]>([
  ['the owner accepts the batch', 'accept', OWNER, AT_OWNER, ACCEPTED],
  ['an exit is asked for from the list of drafts', 'failFirst', SUPERVISOR, AT_SUPERVISOR, EXIT],
  ['a check is sent that was drafted before the test', 'passFirst', SUPERVISOR, AT_SUPERVISOR, AT_OWNER],
  ['a final check is sent that was drafted before the test', 'passFinally', SUPERVISOR, AT_SUPERVISOR, ACCEPTED],
])('a laboratory test goes on when %s', async (_, step, who, from, to) => {
  const { send } = await openDuringTest(step, who, from, true)
  expect(await send()).toMatchObject({ Status: to, ...RUNNING_TEST })
})

it('a laboratory test ends when the supervisor turns its switch off', async () => {
  const { values, send } = await openDuringTest('passFinally', SUPERVISOR, AT_SUPERVISOR, false)
  values.switchValue = false
  expect(await send()).toMatchObject({ Status: ACCEPTED, IsInspection: false, InspectionStatus: null })
})
