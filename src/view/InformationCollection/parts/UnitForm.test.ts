import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { Cell, Field, Icon } from 'vant'
import '../../../../tests/support/memoryPhone'
import { type FillRow, findIncompleteCollectionRow } from '@/services/informationCollection'
import UnitForm from './UnitForm.vue'

it("if a missing explanation blocks the form, its field appears even for a unit that is not the user's", () => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  // The user has submitted and recalled his answers. Since then he has chosen that he can't answer, and after that,
  // that he isn't responsible for the unit.
  const row = {
    InfoGetFillModel: { RegionOrgName: '华东区域', IsFill: 0, IsDeleted: 1, Explanation: '', InfoGetFillID: 'f' },
    InfoGetFillDetailsList: [],
  } as unknown as FillRow
  expect(findIncompleteCollectionRow([row])?.text).toBe('请填写情况说明')
  const app = createApp(UnitForm, { row, failedAttempts: 1 })
  for (const part of [Cell, Field, Icon]) app.use(part)
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  expect(root.querySelector('textarea[placeholder="请输入情况说明"]')).not.toBeNull()
  app.unmount()
})
