import { AxiosError } from 'axios'
import { shell } from '@shell'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useDesignProblemForm } from './designForm'

const query: Record<string, string> = { path: 'designInspection', DesignInspectionBatchID: 'batch' }
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))

const { BACK_BUTTON, REFRESH_LIST } = EventUtil.ENUMS
const triggerIn = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
/** Answers each question with its first button, "继续退出". */
vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

/** Opens the form and fills in all required fields, with this photo. */
async function filledForm(photo: object) {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { form } = scope.run(useDesignProblemForm)!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  Object.assign(form.values, {
    photos: [photo],
    Position: '样板房',
    DesignInspectionCheckItemID: 'item',
    RectificationType: 2,
    ProblemDescription: '门打不开',
    Solution: '换门',
    PrincipalID: 'zhou',
    RetestID: 'chen',
  })
  return form
}

it('when a new problem was sent without a response, going back reloads the list', async () => {
  http.defaults.adapter = () => Promise.reject(new AxiosError('cut', AxiosError.ERR_NETWORK))
  const form = await filledForm({ FileUrl: 'a.jpg', DesignInspectionCheckProblemImgID: '1' })
  await form.submit()
  expect(memoryPhone.toasts).toContain('提交失败')
  expect(triggerIn).not.toHaveBeenCalled()
  EventUtil.trigger(BACK_BUTTON)
  await vi.waitFor(() => expect(triggerIn).toHaveBeenCalledWith('designInspection', REFRESH_LIST, undefined))
})

it.each([
  ['interrupted', 0],
  ['refused', 200],
])('says that the photos failed when their upload is %s', async (_, status) => {
  Expansion.AliOSS.open = false
  shell.files.read = () => Promise.resolve(new Blob(['photo']))
  shell.transfers.send = () => Promise.resolve({ status, text: '{"State":3,"Msg":"文件太大"}', header: () => null })
  await (await filledForm({ source: '_doc/1.jpg' })).submit()
  expect(memoryPhone.toasts).toEqual(['照片上传失败', '提交失败'])
})
