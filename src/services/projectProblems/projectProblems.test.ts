import { afterEach, expect, it, vi } from 'vitest'
import { http } from '@/app/request'
import { checkProblemStatsService, constructionCheckProblemStatsService } from '.'

afterEach(() => {
  vi.useRealTimers()
})

function answer(PostContent: unknown) {
  http.defaults.adapter = (config) =>
    Promise.resolve({
      config,
      data: { State: 1, Msg: '', PostContent },
      status: 200,
      statusText: '',
      headers: {},
    })
}

const period = { ProID: 'p', StartTime: null, EndTime: null }

it('problems are counted by type and status', async () => {
  answer([
    { CheckProblemType: 2, Status: 200, Count: 4 },
    { CheckProblemType: 1, Status: 1, Count: 2 },
    { CheckProblemType: 1, Status: 1, Count: 3 },
    { CheckProblemType: 1, Status: 3, Count: 9 },
    { CheckProblemType: 1, Status: 2 },
  ])
  expect(await checkProblemStatsService.GetCheckProblemStatusCount(period)).toEqual([
    [5, 0, 0],
    [0, 0, 4],
  ])
  answer([])
  expect(await constructionCheckProblemStatsService.GetCheckProblemStatusCount(period)).toEqual([])
})

it('the figures of the last twelve months are 0 for months without problems', async () => {
  vi.useFakeTimers({ now: new Date('2028-02-05T08:00:00') })
  answer({
    NewList: [
      { Date: '2027-03-01', SC: 7 },
      { Date: '2028-01-01', SC: 2 },
    ],
    ReactList: [{ Date: '2027-12-01', SC: '3' }],
  })
  const wish = { ProID: 'p', CreateStartTime: null, CreateEndTime: null }
  expect(await checkProblemStatsService.GetMonSC2(wish)).toEqual({
    mouthList: [2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 1],
    newList: [0, 7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2],
    reactList: [0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0],
  })
  answer(null)
  expect((await checkProblemStatsService.GetMonSC2(wish)).newList).toEqual(Array(12).fill(0))
})
