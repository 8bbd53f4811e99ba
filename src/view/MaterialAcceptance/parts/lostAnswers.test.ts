import { type AxiosAdapter, AxiosError } from 'axios'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import type { Form } from '@/components/form'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useMaterialApplicationForm } from './applicationForm'
import { useMaterialBatch } from './materialRecord'
import { useMaterialActions } from './recordActions'
import { useSealedSampleForm } from './sampleForm'
import { useMaterialStepForm } from './stepSubmission'
import { useLaboratoryResultForm } from './testResult'

const query = { id: 'm', type: 'MaterialCancel', call: 'changed', parent: 'opener' }
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))

const triggerIn = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
const goBack = () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)

const batch = { MaterialAcceptanceID: 'm', Status: 7, RecipientOrgID: 'firm' }
const answer =
  (content: object): AxiosAdapter =>
  (config) =>
    Promise.resolve({ data: JSON.stringify(content), status: 200, statusText: '', headers: {}, config })
let scope: EffectScope

beforeEach(() => {
  vi.clearAllMocks()
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ OrgModel: { id: 'firm', OrgType: 1 } }))
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  http.defaults.adapter = (config) =>
    config.url!.endsWith('Getpr_MaterialAcceptanceModel')
      ? answer({ State: 1, PostContent: { MaterialAcceptanceModel: batch } })(config)
      : Promise.reject(new AxiosError('cut', AxiosError.ERR_NETWORK))
  scope = effectScope()
})

afterEach(() => scope.stop())

const filled = (...fields: string[]) => Object.fromEntries(fields.map((field) => [field, 'x']))

// Without the reload the user wouldn't see his entry, and might enter it again.
it.each<[string, () => unknown, object]>([
  [
    'a sample',
    useSealedSampleForm,
    {
      pics: [{ MaterialSealingImageID: '1' }],
      sample: filled(
        'MaterialTypeID',
        'MaterialName',
        'BrandName',
        'PlaceOrigin',
        'UsePart',
        'FromOrg',
        'MaterialSealTime',
        'MaterialModel',
        'Spec',
      ),
    },
  ],
  [
    'an application',
    () => useMaterialApplicationForm().form,
    {
      application: filled(
        'MaterialTypeID',
        'ContractorsID',
        'RecipientID',
        'SupervisorID',
        'ConstructionID',
        'PlanDate',
      ),
    },
  ],
  ['a step', () => useMaterialStepForm().form, { content: '重复申请' }],
])('when %s was sent without a response, going back reloads the previous page', async (_, begin, values) => {
  const form = scope.run(begin) as Form<object>
  await vi.waitFor(() => expect(form.ready).toBe(true))
  Object.assign(form.values, values)
  await form.submit()
  expect(triggerIn).not.toHaveBeenCalled()
  goBack()
  expect(triggerIn).toHaveBeenCalledWith('opener', 'changed', undefined)
})

it('when a batch was supplied again without a response, going back reloads the previous page', async () => {
  const material = scope.run(useMaterialBatch)!
  const { actions } = useMaterialActions(material)
  await vi.waitFor(() => expect(material.detail.data).toBeTruthy())
  await actions()[0]!.run()
  goBack()
  expect(triggerIn).toHaveBeenCalledWith('opener', 'changed', undefined)
})

it('when the server refuses a step because another user was faster, the previous page reloads', async () => {
  http.defaults.adapter = () => Promise.reject({ data: { State: 2, Msg: '周敏已作废' } })
  const { form } = scope.run(useMaterialStepForm)!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  form.values.content = '重复申请'
  await form.submit()
  expect(triggerIn).toHaveBeenCalledWith('opener', 'changed')
})

/** Opens the form for a test result and adds a photo. */
async function beginResult() {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([])
  const { detail } = scope.run(useMaterialBatch)!
  await vi.waitFor(() => expect(detail.data).toBeTruthy())
  const { form, enter } = scope.run(() =>
    useLaboratoryResultForm(
      () => detail.data!,
      () => undefined,
    ),
  )!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  form.values.pics = [{ path: 'report.jpg' }]
  return { detail, form, enter }
}

it('when the server refuses a test result because another user was faster, the batch reloads and the photos stay', async () => {
  const { detail, form, enter } = await beginResult()
  http.defaults.adapter = (config) =>
    config.url!.endsWith('Getpr_MaterialAcceptanceModel')
      ? answer({ State: 1, PostContent: { MaterialAcceptanceModel: { ...batch, InspectionStatus: 2 } } })(config)
      : Promise.reject({ data: { State: 2, Msg: '陈立群已处理：送检合格' } })
  await enter(3)
  await vi.waitFor(() => expect(detail.data!.model.InspectionStatus).toBe(2))
  expect(form.values.pics).toHaveLength(1)
})

it('when a test result without a response has arrived, a different one is refused until the batch has been reloaded', async () => {
  const { detail, enter } = await beginResult()
  const entered: number[] = []
  http.defaults.adapter = (config) => {
    if (config.url!.endsWith('Getpr_MaterialAcceptanceModel')) {
      return answer({
        State: 1,
        PostContent: { MaterialAcceptanceModel: { ...batch, InspectionStatus: entered[0] && 4 } },
      })(config)
    }
    entered.push(
      (JSON.parse(config.data as string) as { PostContent: { IsInspection: number } }).PostContent.IsInspection,
    )
    return Promise.reject(new AxiosError('cut', AxiosError.ERR_NETWORK))
  }
  await enter(2)
  await enter(1)
  expect([entered, memoryPhone.toasts.at(-1)]).toEqual([[2], '送检结果已更新，请核对后再提交'])
  await vi.waitFor(() => expect(detail.data!.model.InspectionStatus).toBe(4))
  await enter(1)
  expect(entered).toEqual([2, 1])
})
