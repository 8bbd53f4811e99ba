import { expect, it } from 'vitest'
import { type CountedSubItem, toLocalMeasure, measuredPlaceTitle, updatePassRate, usePointCountEntry } from './form'
import type { MeasureModel } from './records'

const row = (Total: CountedSubItem['Total'], Burst: CountedSubItem['Burst']): CountedSubItem => ({
  MeasureItemID: 'a',
  MeasureItemName: '垂直度',
  Guidelines: '',
  Total,
  Burst,
  PassRate: '',
})

it.each<[CountedSubItem['Total'], CountedSubItem['Burst'], object]>([
  [10, 3, { Burst: 3, PassRate: 0.7 }],
  [10, 0, { Burst: 0, PassRate: 1 }],
  [0, 0, { Burst: 0, PassRate: 1 }],
  [4, 9, { Burst: 4, PassRate: 0 }],
  ['', 3, { Burst: 3, PassRate: '' }],
  [3, '', { Burst: '', PassRate: '' }],
])('%s points, %s of them out of tolerance', (Total, Burst, expected) => {
  const counted = row(Total, Burst)
  updatePassRate(counted)
  expect(counted).toMatchObject({ Total, ...expected })
})

it('typing a new total digit by digit keeps the number of points out of tolerance', () => {
  const counted = row(10, 8)
  const { enter, settle } = usePointCountEntry()
  enter(counted, 'Total', 2)
  expect(counted).toMatchObject({ Total: 2, Burst: 2, PassRate: 0 })
  enter(counted, 'Total', 20)
  expect(counted).toMatchObject({ Total: 20, Burst: 8, PassRate: 0.6 })
  enter(counted, 'Total', 5)
  settle()
  enter(counted, 'Total', 10)
  expect(counted.Burst).toBe(5)
})

it('the record leaves out empty rows, and keeps a half-filled row apart from those to send', () => {
  const rows = [row(10, 3), row('', ''), row(5, '')]
  rows.forEach(updatePassRate)
  const model = { MeasureItemID: 'item' } as MeasureModel
  expect(toLocalMeasure({ model, rows, photos: [], saveLocalTime: 7 })).toEqual({
    MeasureModel: model,
    ImgFileList: [],
    missionStatus: 0,
    saveLocalTime: 7,
    MeasureDetailList: [{ MeasureItemID: 'a', MeasureItemName: '垂直度', Total: 10, Burst: 3, PassRate: 0.7 }],
    begun: [{ MeasureItemID: 'a', Total: 5, Burst: '' }],
  })
})

it('the title of a place joins building, unit, floor and room', () => {
  const floor = { BuildingName: '3#', BuildingUnitName: '1', FloorName: '5', RoomName: null }
  expect(measuredPlaceTitle(floor)).toBe('3#-1-5层')
  expect(measuredPlaceTitle({ ...floor, BuildingUnitName: '', RoomName: '501' })).toBe('3#-5层-501')
})
