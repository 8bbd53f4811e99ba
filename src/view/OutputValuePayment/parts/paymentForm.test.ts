import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { REQUEST_URL } from '@/config/requestUrl'
import { NativeUI } from '@/native/ui'
import { usePaymentForm } from './paymentForm'

const post = vi.hoisted(() => vi.fn<(key: string, fields: { PostContent: object }) => Promise<object>>())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))

it.each(['saveServerDraft', 'submit'] as const)(
  '%s sends nothing while the deductions for the chosen payment name can not be loaded, and then sends them',
  async (send) => {
    memoryPhone.reset()
    REQUEST_URL.DeductionRegisterGetList = 'deductions'
    memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '高建军' }))
    EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
    let isCut = true
    const answers: Record<string, object> = {
      GetParameter: [{ Value: false }],
      GetParameterSettingsExt: [{ ParameterExtValue: 'name' }],
      DeductionRegisterGetList: [{ DeductionRegisterID: 'D', OutputPaymentID: null }],
    }
    post.mockImplementation((key) =>
      isCut && key === 'DeductionRegisterGetList'
        ? Promise.reject(new Error('cut'))
        : Promise.resolve({ PostContent: answers[key] ?? [] }),
    )
    vi.spyOn(NativeUI, 'showList').mockImplementation((entries) => Promise.resolve(entries[0]!))
    const { form, choices } = effectScope().run(usePaymentForm)!
    await vi.waitFor(() => expect(form.ready).toBe(true))
    const filled = {
      Theme: '进度款',
      PaymentTypeID: 'type',
      CumulativeOutputValue: '2',
      ApplyAmount: '1',
      BankNumber: '6222',
    }
    Object.assign(form.values.record, { IncContractID: 'contract', ...filled })
    form.values.nodes.push({ AccountID: 'other', AccountName: '周敏' })
    await choices.chooseName()

    const creations = () => post.mock.calls.filter(([key]) => key === 'OutputPaymentCreate')
    memoryPhone.toasts.length = 0
    await form[send]()
    expect([creations(), memoryPhone.toasts]).toEqual([[], ['获取扣款列表失败，申请没有提交']])
    isCut = false
    await form[send]()
    expect(creations()).toEqual([
      [
        'OutputPaymentCreate',
        expect.objectContaining({
          PostContent: expect.objectContaining({
            DeductionRegisterList: [{ DeductionRegisterID: 'D', OutputPaymentID: null, IsDeleted: 0 }],
          }) as object,
        }),
      ],
    ])
    post.mockClear()
  },
)
