import { expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { http } from '@/app/request'
import { sendPhotoOnce } from '@/native/transfers/onTheWay'
import {
  type CountedSubItem,
  toLocalMeasure,
  mergeMeasureDraftIntoServerRecord,
  measuredPlaceTitle,
  updatePassRate,
  usePointCountEntry,
} from './form'
import { MeasureService } from './measures'
import type { LocalMeasure, MeasureModel } from './records'

const sendPhotos = vi.hoisted(() => vi.fn())
vi.mock('@/sync/photos', async (original) => ({ ...(await original<object>()), sendPhotos }))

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

it('a draft of a stored record replaces only what its author has changed, not what others have measured since', async () => {
  const detail = (MeasureItemID: string, Total: number) => ({
    MeasureItemID,
    MeasureItemName: '',
    Total,
    Burst: 0,
    PassRate: 1,
  })
  const head = (UpdateTime: string) => ({ MeasureID: 'm', UpdateTime }) as MeasureModel
  const measured = [detail('a', 10)]
  vi.spyOn(MeasureService, 'GetSingleDetails').mockImplementation(() =>
    Promise.resolve({
      MeasureModel: head('later'),
      MeasureDetailList: measured,
      ImgFileList: [{ FileUrl: 'new.jpg' }],
    }),
  )
  // Another user measures while the photos are uploaded.
  sendPhotos.mockImplementation(() => {
    measured.push(detail('b', 20))
    return Promise.resolve([{ Address: 'own.jpg' }])
  })
  const sent: { PostContent: LocalMeasure }[] = []
  http.defaults.adapter = (config) => {
    sent.push(JSON.parse(config.data as string) as (typeof sent)[0])
    return Promise.resolve({ data: '{"State":1,"PostContent":null}', status: 200, statusText: '', headers: {}, config })
  }
  const draft: LocalMeasure = {
    MeasureModel: head('before'),
    MeasureDetailList: [detail('a', 12)],
    ImgFileList: [{ source: '_doc/own.jpg' }],
    missionStatus: 0,
    saveLocalTime: 1,
    seen: { MeasureModel: head('before'), MeasureDetailList: [detail('a', 10)], ImgFileList: [] },
  }
  await MeasureService.SaveMeasure(draft, mergeMeasureDraftIntoServerRecord)
  expect(sent[0]!.PostContent).toMatchObject({
    MeasureDetailList: [{ Total: 12 }, { Total: 20 }],
    ImgFileList: [{ FileUrl: 'own.jpg' }, { FileUrl: 'new.jpg' }],
  })
})

it('a photo uploaded by an unanswered attempt is removed if its author deletes it from the draft; other photos stay', async () => {
  const MeasureModel = { MeasureID: 'm' } as MeasureModel
  const record = { MeasureModel, MeasureDetailList: [], ImgFileList: [] }
  vi.spyOn(MeasureService, 'GetSingleDetails').mockResolvedValue({
    ...record,
    ImgFileList: [{ FileUrl: 'sent.jpg' }, { FileUrl: 'hers.jpg' }],
  })
  shell.files.read = () => Promise.resolve(new Blob(['x']))
  await sendPhotoOnce(['_doc/own.jpg'], () => Promise.resolve({ Address: 'sent.jpg', FileName: '', FileType: '' }))
  const draft = { ...record, missionStatus: 0, saveLocalTime: 1 }
  expect((await mergeMeasureDraftIntoServerRecord({ ...draft, seen: record })).ImgFileList).toEqual([
    { FileUrl: 'hers.jpg' },
  ])
})
