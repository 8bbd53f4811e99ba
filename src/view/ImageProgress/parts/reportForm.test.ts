import { shell } from '@shell'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUI } from '@/native/ui'
import { progressReportDrafts } from '@/services/imageProgress'
import { useProgressReportForm } from './reportForm'

const query: Record<string, string> = {}
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))

it('going back saves the changes to a draft, but discards a new report once the user has confirmed', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const closed = vi.fn()
  EventUtil.setDefaultHandler(EventUtil.ENUMS.BACK_BUTTON, closed)

  async function addPhotoAndLeave() {
    const scope = effectScope()
    onTestFinished(() => scope.stop())
    const { form } = scope.run(useProgressReportForm)!
    await vi.waitUntil(() => form.ready)
    form.values.pics.push({ source: '_doc/new.jpg' })
    const closings = closed.mock.calls.length
    pressBack()
    await vi.waitUntil(() => closed.mock.calls.length > closings)
    scope.stop()
    return (await progressReportDrafts.find()).map(({ pics }) => pics.map(({ source }) => source))
  }

  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  expect(await addPhotoAndLeave()).toEqual([])
  expect(ask).toHaveBeenCalledTimes(1)
  const pics = [{ source: '_doc/first.jpg' }]
  await progressReportDrafts.save({ saveLocalTime: 7, missionStatus: 0, Remark: '3#楼', pics } as never)
  Object.assign(query, { saveLocalTime: '7', path: 'draftList' })
  expect(await addPhotoAndLeave()).toEqual([['_doc/first.jpg', '_doc/new.jpg']])
  expect(ask).toHaveBeenCalledTimes(1)
})
