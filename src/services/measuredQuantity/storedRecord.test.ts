import { expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { http } from '@/app/request'
import { REQUEST_URL } from '@/config/requestUrl'
import { sendPhotoOnce } from '@/native/transfers/onTheWay'
import { MeasureService } from './measures'
import type { LocalMeasure, MeasureDetail, MeasureModel, MeasurePointsDetail } from './records'
import { mergeIntoStoredMeasure, withSeenSubItems } from './storedRecord'

const sendPhotos = vi.hoisted(() => vi.fn())
vi.mock('@/sync/photos', async (original) => ({ ...(await original<object>()), sendPhotos }))

const MeasureModel = { MeasureID: 'm', CheckObj: 2 } as MeasureModel

const detail = (MeasureItemID: string, Total: number, PassRate: number | null = 1): MeasureDetail => ({
  MeasureItemID,
  MeasureItemName: '',
  Total,
  Burst: 0,
  PassRate,
})

const draft = (...MeasureDetailList: MeasureDetail[]): LocalMeasure => ({
  MeasureModel,
  MeasureDetailList,
  ImgFileList: [],
  missionStatus: 0,
  saveLocalTime: 1,
})

const totals = ({ MeasureDetailList }: Pick<LocalMeasure, 'MeasureDetailList'>) =>
  Object.fromEntries(MeasureDetailList.map(({ MeasureItemID, Total }) => [MeasureItemID, Total]))

it('a draft of a stored record replaces only what its author has changed, not what others have measured since', async () => {
  const measured = [detail('a', 10), detail('c', 3)]
  // Another user measures while the photos are uploaded.
  sendPhotos.mockImplementation(() => {
    measured.splice(1, 1, detail('b', 20), detail('c', 4))
    return Promise.resolve([{ Address: 'own.jpg' }])
  })
  let request: LocalMeasure | undefined
  http.defaults.adapter = (config) => {
    const { PostContent } = JSON.parse(config.data as string) as { PostContent: LocalMeasure }
    if (config.url!.endsWith('Save')) request = PostContent
    const stored = {
      MeasureModel,
      MeasureDetailList: measured,
      ImgFileList: [{ FileUrl: 'hers.jpg' }],
      MeasurePointsDetailList: [{ ID: 'point' }],
    }
    const data = JSON.stringify({ State: 1, PostContent: config.url!.endsWith('List') ? [MeasureModel] : stored })
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
  const seen = { ...draft(...measured), ImgFileList: [] }
  await MeasureService.SaveMeasure({
    ...draft(detail('a', 12), detail('c', 3)),
    ImgFileList: [{ source: '_doc/own.jpg' }],
    seen,
  })
  expect(totals(request!)).toEqual({ a: 12, b: 20, c: 4 })
  expect(request!.ImgFileList).toMatchObject([{ FileUrl: 'own.jpg' }, { FileUrl: 'hers.jpg' }])
  expect(request!.MeasurePointsDetailList).toEqual([{ ID: 'point' }])
})

it('what an unanswered attempt has sent is removed if its author deletes it from the draft; the rest stays', async () => {
  shell.files.read = () => Promise.resolve(new Blob(['x']))
  await sendPhotoOnce(['_doc/own.jpg'], () => Promise.resolve({ Address: 'sent.jpg', FileName: '', FileType: '' }))
  const stored = {
    ...draft(detail('a', 10), detail('b', 5), detail('hers', 7)),
    ImgFileList: [{ FileUrl: 'sent.jpg' }, { FileUrl: 'hers.jpg' }],
  }
  const seen = withSeenSubItems(null, [detail('a', 10), detail('b', 5)])
  const merged = await mergeIntoStoredMeasure({ ...draft(detail('a', 12)), seen }, stored)
  expect([totals(merged), merged.ImgFileList]).toEqual([{ a: 12, hers: 7 }, [{ FileUrl: 'hers.jpg' }]])
})

it('points replace typed counts only if their author has agreed, and removed points leave none', async () => {
  const points = (MeasureItemID: string, Total: number) =>
    ({ MeasureItemID, MeasureChildItemID: MeasureItemID, Total, PointsJson: '[]' }) as MeasurePointsDetail
  const stored = {
    ...draft(detail('typed', 5), detail('typed later', 7), detail('measured', 6)),
    MeasurePointsDetailList: [points('typed later', 2), points('measured', 6)],
  }
  const onPlan = {
    ...draft(...stored.MeasureDetailList.map(({ MeasureItemID }) => detail(MeasureItemID, 0, null))),
    MeasurePointsDetailList: [points('typed', 0), points('measured', 0)],
  }
  expect(totals(await mergeIntoStoredMeasure(onPlan, stored))).toEqual({ typed: 5, 'typed later': 7, measured: 0 })
  const seen = withSeenSubItems(null, [detail('typed', 5)])
  expect(totals(await mergeIntoStoredMeasure({ ...onPlan, seen }, stored))).toMatchObject({
    typed: 0,
    'typed later': 7,
  })
})

it.each([
  ['this version replace typed counts only if it has noted the consent', withSeenSubItems(null, []), 5],
  ['an earlier version, which asked but noted nothing, replace typed counts', undefined, 1],
])('waiting points of %s', async (_, seen, total) => {
  const childItem = { MeasureChildItemID: 'width', MeasureItemID: 'typed', LowerLimit: 0, UpperLimit: 2 }
  const PointsJson = JSON.stringify([{ num: 1, MeasureChildItemID: 'width', left: 1, top: 1 }])
  const row = { ...childItem, childItem, PointsJson } as unknown as MeasurePointsDetail
  const waiting = { ...draft(detail('typed', 1)), MeasurePointsDetailList: [row], seen }
  expect(totals(await mergeIntoStoredMeasure(waiting, draft(detail('typed', 5))))).toEqual({ typed: total })
})

it("if the server returns no points, the phone's own are sent again only for sub-items that nobody has measured since", async () => {
  expect(REQUEST_URL.MeasurePointsDetailGetList).toBeUndefined()
  const points = (MeasureItemID: string, Total: number) =>
    ({ MeasureItemID, MeasureChildItemID: MeasureItemID, Total, Burst: 0, PointsJson: '[]' }) as MeasurePointsDetail
  const stored = {
    ...draft(detail('own', 1), detail('hers', 2), detail('now', 0, null)),
    MeasurePointsDetailList: [points('own', 1), points('hers', 1)],
  }
  const onPlan = { ...draft(detail('now', 0, null)), MeasurePointsDetailList: [points('now', 0)] }
  const { MeasurePointsDetailList } = await mergeIntoStoredMeasure(onPlan, stored)
  expect(MeasurePointsDetailList!.map(({ MeasureItemID }) => MeasureItemID)).toEqual(['now', 'own'])
})
