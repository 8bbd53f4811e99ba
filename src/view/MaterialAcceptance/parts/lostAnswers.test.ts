import { AxiosError } from 'axios'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import type { Form } from '@/components/form'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useApplicationForm } from './applicationForm'
import { useMaterialRecord } from './materialRecord'
import { useRecordActions } from './recordActions'
import { useSampleForm } from './sampleForm'
import { useStepSubmission } from './stepSubmission'

const query = { id: 'm', type: 'MaterialCancel', call: 'changed', parent: 'opener' }
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))

const triggerIn = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined as never)
vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
const goBack = () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)

const batch = { MaterialAcceptanceID: 'm', Status: 7, RecipientOrgID: 'firm' }
let scope: EffectScope

beforeEach(() => {
  vi.clearAllMocks()
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ OrgModel: { id: 'firm', OrgType: 1 } }))
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  http.defaults.adapter = async (config) => {
    if (!config.url!.endsWith('Getpr_MaterialAcceptanceModel')) throw new AxiosError('cut', AxiosError.ERR_NETWORK)
    const data = JSON.stringify({ State: 1, PostContent: { MaterialAcceptanceModel: batch } })
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
  scope = effectScope()
})

afterEach(() => scope.stop())

const filled = (...fields: string[]) => Object.fromEntries(fields.map((field) => [field, 'x']))

// Otherwise he would enter it once more.
it.each<[string, () => unknown, object]>([
  ['a sample', useSampleForm, {
    pics: [{ MaterialSealingImageID: '1' }],
    sample: filled(
      'MaterialTypeID', 'MaterialName', 'BrandName', 'PlaceOrigin', 'UsePart', 'FromOrg', 'MaterialSealTime', 'MaterialModel', 'Spec'),
  }],
  ['an application', () => useApplicationForm().form, {
    application: filled('MaterialTypeID', 'ContractorsID', 'RecipientID', 'SupervisorID', 'ConstructionID', 'PlanDate'),
  }],
  ['a step', () => useStepSubmission().form, { content: '重复申请' }],
])('whoever goes back after the answer to %s got lost finds what has become of it', async (_, begin, values) => {
  const form = scope.run(begin) as Form<object>
  await vi.waitFor(() => expect(form.ready).toBe(true))
  Object.assign(form.values, values)
  await form.submit()
  expect(triggerIn).not.toHaveBeenCalled()
  goBack()
  expect(triggerIn).toHaveBeenCalledWith('opener', 'changed', undefined)
})

it('so does whoever asked for another batch', async () => {
  const material = scope.run(useMaterialRecord)!
  const { actions } = useRecordActions(material)
  await vi.waitFor(() => expect(material.detail.data).toBeTruthy())
  await actions()[0]!.run()
  goBack()
  expect(triggerIn).toHaveBeenCalledWith('opener', 'changed')
})
