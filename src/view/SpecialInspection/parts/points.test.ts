import { beforeEach, expect, it } from 'vitest'
import type { TreeItem } from '@/services/specialInspection'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { askPoints, DEDUCTED } from './points'

beforeEach(() => memoryPhone.reset())

it.each([
  [2, null, '无扣分列表信息！'],
  [2, '', '无扣分列表信息！'],
  [2, [], '无扣分列表信息！'],
  [null, null, '未设置扣分标准'],
])(
  'an item of standard %j with the options %j says why nothing can be deducted',
  async (DeductionType, DeductionOptionJson, text) => {
    expect(await askPoints({ DeductionType, DeductionOptionJson } as unknown as TreeItem, DEDUCTED)).toBeNull()
    expect(memoryPhone.toasts).toEqual([text])
  },
)
