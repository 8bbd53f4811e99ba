import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { NativeUI } from '@/native/ui'
import type { CheckItemWithVerdicts } from '@/services/stationManagement/constructions'
import { useCheckItemVerdicts } from './judging'

const itemOf = (fields: object = {}) => ({ entries: [], ...fields }) as unknown as CheckItemWithVerdicts
const PHOTO = { source: '_doc/wall.jpg' }

beforeEach(() => {
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏' }))
})

it('a verdict holds only the findings on its own item, and is not added without a required photo', () => {
  const { tap, confirm, finding, judged } = useCheckItemVerdicts({ SupervisorTypeID: 't', SupervisorTypeName: '浇筑' })
  const [wall, floor] = [itemOf(), itemOf({ IsUploadImg: 1 })]
  tap(wall, 0)
  Object.assign(finding, { ConstructionDescription: '露筋', ImgList: [PHOTO] })
  confirm()
  tap(floor, 1)
  confirm()
  expect([judged.value, memoryPhone.toasts]).toEqual([floor, ['该检查项必须上传照片']])
  finding.ImgList.push({ source: '_doc/floor.jpg' } as never)
  confirm()
  expect(wall.entries).toMatchObject([{ IsComplete: 0, ConstructionDescription: '露筋', ImgList: [PHOTO] }])
  expect(floor.entries).toMatchObject([
    { IsComplete: 1, ConstructionDescription: '', ImgList: [{ source: '_doc/floor.jpg' }], CreaterID: 'me' },
  ])
})

it.each([
  ['stays if the user cancels', 0, 1],
  ['is removed if the user confirms', 1, 0],
])('a verdict that is tapped again %s', async (_, answer, count) => {
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(answer)
  const { tap } = useCheckItemVerdicts({ SupervisorTypeID: 't', SupervisorTypeName: '浇筑' })
  const wall = itemOf({ entries: [{ CreaterID: 'me', IsComplete: 1 }] })
  tap(wall, 1)
  await vi.waitUntil(() => ask.mock.results.length)
  await new Promise((resolve) => setTimeout(resolve))
  expect(wall.entries).toHaveLength(count)
})
