/*
 * Checks that points which can't be asked for give null and exactly one toast with the reason,
 * whether options are missing or the type is.
 */
import { beforeEach, expect, it } from 'vitest'
import type { ScoredCheckItem } from '@/services/specialInspection'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { askItemPoints, DEDUCTED_POINTS_TEXTS } from './points'

// Toasts pile up in the shared phone, so each case needs an empty list.
beforeEach(() => memoryPhone.reset())

it.each([
  [2, null, '无扣分列表信息！'],
  [2, '', '无扣分列表信息！'],
  [2, [], '无扣分列表信息！'],
  [null, null, '未设置扣分标准'],
])(
  'deducting points with deduction type %j and options %j shows the user why it is impossible',
  async (DeductionType, DeductionOptionJson, text) => {
    expect(
      await askItemPoints({ DeductionType, DeductionOptionJson } as unknown as ScoredCheckItem, DEDUCTED_POINTS_TEXTS),
    ).toBeNull()
    expect(memoryPhone.toasts).toEqual([text])
  },
)
