/*
 * Checks how rows of units are grouped into work types, with their totals, order and unfolded
 * lines.
 */
import { expect, it } from 'vitest'
import { NO_ID } from '@/utils/noId'
import { workerArrivalsByWorkType } from './workTypes'

/**
 * The trade serves as both id and name of the work type, and the short name also as the id of the
 * unit.
 */
const unit = (trade: string, place: number, PlansCount: number, TrueCount: number, ShortName: string | null) => ({
  WorkTypeID: trade,
  WorkTypeName: trade,
  ObjIndex: place,
  SubordinateUnitsID: ShortName ?? '',
  ShortName,
  PlansCount,
  TrueCount,
})

it('the plan of a trade counts once, and people whose unit has no name are counted, too', () => {
  const { totals, lines } = workerArrivalsByWorkType([
    unit('电工', 2, 6, 7, '甲'),
    unit('木工', 1, 24, 9, '甲'),
    unit('木工', 1, 24, 8, '乙'),
    unit('木工', 3, 24, 4, null),
    { ...unit('其他', 4, 5, 1, '甲'), WorkTypeID: NO_ID },
    { ...unit('其他', 4, 5, 2, '乙'), WorkTypeID: NO_ID },
  ])
  // Planned: 24 + 6 + 5 = 35, each trade once. Present: 21 + 7 + 3 = 31, including the 4 people of
  // the nameless unit. The last total is the difference.
  expect(totals).toEqual([35, 31, -4])
  expect(
    lines.map(({ title, values, parts }) => [
      title,
      ...values,
      parts!.map((part) => `${part.title} ${part.values[1]}`),
    ]),
  ).toEqual([
    ['木工', 24, 21, '88%', ['甲 9', '乙 8']],
    ['电工', 6, 7, '117%', ['甲 7']],
    ['其他', 5, 3, '60%', ['甲 1', '乙 2']],
  ])
  // A missing count is treated as 0, for the trade and for its unit. The unit has null for plan
  // and rate, since the plan belongs to the whole trade.
  const [idle] = workerArrivalsByWorkType([{ ...unit('瓦工', 1, 3, 0, '甲'), TrueCount: undefined } as never]).lines
  expect([idle!.values, idle!.parts![0]!.values]).toEqual([
    [3, 0, '0%'],
    [null, 0, null],
  ])
})
