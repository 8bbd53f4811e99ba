/*
 * Tests what a list of problems shows: the deadline, the texts of a row and the tree of places.
 * The pure functions get handmade records directly, while the last two tests go through
 * `ProblemListService`, with an axios adapter answering in place of a server. `answerOf` builds
 * those answers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { AxiosResponse, InternalAxiosRequestConfig } from 'axios'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { http, installRequestLayer } from '@/app/request'
import { storage } from '@/native/stores'
import noPicture from '../noPicture.svg'
import { problemDeadline, itemDataHandler, createBuildingPlaceTree, ProblemListService } from './lists'
import type { CheckProblemModel } from './records'

// Deadlines are compared with the present, so the date stands still at noon, local time. Only
// `Date` is faked; timers keep running.
beforeEach(() => vi.useFakeTimers({ now: new Date('2026-03-02T12:00:00'), toFake: ['Date'] }))
afterEach(() => vi.useRealTimers())

// From noon on 2 March, a deadline at noon on 1 March is 24 hours past, and 23:59:59 is 11:59:59
// ahead, with the seconds dropped. The status given as text must behave like the number 3. A
// missing or unreadable date gives no text and no delay.
it.each([
  [1, '2026/03/01 12:00:00', '已逾期1天', true],
  [3, '2026/03/02 23:59:59', '剩余11小时59分钟', false],
  [2, '2026-03-01 23:59:59', '2026-03-01', false],
  [200, '2026-03-01T23:59:59', '2026-03-01', false],
  ['3' as never, '2026-03-01 12:00:00', '已逾期1天', true],
  [1, null, '', false],
  [1, '尽快', '', false],
])('in status %i a deadline of %s reads %s', (Status, RectificationDate, timeText, delay) => {
  expect(problemDeadline({ Status, RectificationDate })).toEqual({ timeText, delay })
})

it('itemDataHandler adds the texts of its row to a problem; an unknown part of its place leaves an empty line', () => {
  // There is no unit name, so the second of the four lines stays empty, and no picture, so the
  // placeholder is used.
  const problem = { CheckProblemID: 'a', Status: 1, BuildingName: '3#楼', FloorName: '5', RoomName: '502' }
  itemDataHandler(problem as CheckProblemModel)
  expect(problem).toMatchObject({
    FirstPicUrl: noPicture,
    _checked: false,
    positionText: ['3#楼', '', '5层', '502'].join('\n        '),
  })
})

it('the tree of places is sorted, and leaves out buildings without floors and rooms of unknown units', () => {
  const none = '00000000-0000-0000-0000-000000000000'
  const building = (BuildingID: string, CreateTime: string, FloorCount = 1) => ({
    BuildingID,
    BuildingName: BuildingID,
    FloorCount,
    CreateTime,
  })
  const room = (RoomName: string, FloorID: string, BuildingUnitID: string, ObjIndex: number, UnitName = '') => ({
    RoomID: RoomName,
    RoomName,
    FloorID,
    BuildingUnitID,
    ObjIndex,
    UnitName,
  })
  const unit = (BuildingUnitID: string, ObjIndex: number) => ({
    BuildingUnitID,
    BuildingID: 'A',
    UnitName: '',
    ObjIndex,
  })
  // Building A was created before B, and C drops out because its `FloorCount` is 0. Room 202 comes
  // before 201 despite its higher `ObjIndex`, because its unit u1 precedes u2. Room x names a unit
  // that isn't listed, and disappears.
  const tree = createBuildingPlaceTree({
    BuildingList: [building('B', '2025/02/01 08:00:00'), building('A', '2025-01-01 08:00:00'), building('C', '', 0)],
    FloorList: [
      { FloorID: 'A2', BuildingID: 'A', FloorName: '2', ObjIndex: 2 },
      { FloorID: 'A1', BuildingID: 'A', FloorName: '1', ObjIndex: 1 },
      { FloorID: 'B1', BuildingID: 'B', FloorName: '-1', ObjIndex: 1 },
    ],
    BuildingUnitList: [unit('u2', 2), unit('u1', 1)],
    RoomList: [
      room('201', 'A2', 'u2', 1, '2'),
      room('202', 'A2', 'u1', 2, '1'),
      room('101', 'B1', none, 1),
      room('x', 'A2', 'gone', 1),
    ],
  })
  // Reading `floor.children` runs a getter, which groups the rooms on its first use.
  const titles = tree.map(({ title, children }) => [
    title,
    children.map((floor) => [floor.title, floor.children.map((each) => each.title)]),
  ])
  expect(titles).toEqual([
    [
      'A',
      [
        ['1层', []],
        ['2层', ['1-202', '2-201']],
      ],
    ],
    ['B', [['-1层', ['101']]]],
  ])
})

/**
 * A refusal also has HTTP status 200; only `State` 0 in the body marks it.
 */
const answerOf = (PostContent: object, config: InternalAxiosRequestConfig, State = 1): AxiosResponse => ({
  data: new Blob([JSON.stringify({ State, PostContent })]),
  status: 200,
  statusText: '',
  headers: {},
  config,
})

it('the tree of places leaves out deleted buildings, and needs no list of units or rooms', async () => {
  const PostContent = {
    BuildingList: ['A', 'B'].map((id) => ({
      BuildingID: id,
      BuildingName: id,
      FloorCount: 1,
      CreateTime: '',
      IsDeleted: id === 'B',
    })),
    FloorList: [{ FloorID: 'A1', BuildingID: 'A', FloorName: '1', ObjIndex: 1 }],
    BuildingUnitList: null,
  }
  http.defaults.adapter = (config) => Promise.resolve(answerOf(PostContent, config))
  // `toMatchObject` also compares the lengths of arrays, so a second building would fail here.
  expect(await ProblemListService.BuildingGetBuildingDetailList({ PostContent: 'project' })).toMatchObject([
    { title: 'A', children: [{ title: '1层', children: [] }] },
  ])
})

it('when its request is late or refused, a page shows the places of the last response, also of a late one', async () => {
  // Now timers are faked too, so that ten seconds can be skipped. `shouldAdvanceTime` still moves
  // the clock along with real time.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  memoryPhone.reset()
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  // One function per request, in order of sending. A request stays open until its function is
  // called, even after the page has stopped waiting.
  const send: ((name: string, State?: number) => void)[] = []
  http.defaults.adapter = (config) =>
    new Promise((resolve) => {
      send.push((name, State) => {
        const BuildingList = [{ BuildingID: name, BuildingName: name, FloorCount: 1, CreateTime: '' }]
        resolve(answerOf({ BuildingList }, config, State))
      })
    })
  /** Opens a page and returns the places that it shows. Without `answer`, the response comes too late. */
  async function open(answer?: [name: string, State?: number], PostContent = 'project') {
    // Counted before the call, so that the wait below ends with the new request and `send.at(-1)`
    // can't be an earlier one.
    const count = send.length
    const places = ProblemListService.BuildingGetBuildingDetailList({ PostContent })
    await vi.waitUntil(() => send.length > count)
    if (answer) send.at(-1)!(...answer)
    else await vi.advanceTimersByTimeAsync(10_000)
    return (await places).map(({ title }) => title)
  }
  const REFUSED: [string, number] = ['refused', 0]

  expect(await open(['A'])).toEqual(['A'])
  expect(await open(['B'])).toEqual(['B'])
  expect(await open(REFUSED)).toEqual(['B'])
  expect(await open()).toEqual(['B'])
  // Answers the request that the previous page gave up on. Its places are kept some time after
  // that, hence the repeated attempts below, each with a refused request of its own.
  send.at(-1)!('C')
  await vi.waitFor(async () => expect(await open(REFUSED)).toEqual(['C']))

  // Nothing is remembered for this project, so the refusal reaches the caller.
  await expect(open(REFUSED, 'another project')).rejects.toMatchObject({ data: { State: 0 } })
  // With another user's token, the places remembered for the same project must not be shown.
  storage('UserToken', 'of somebody else')
  await expect(open(REFUSED)).rejects.toMatchObject({ data: { State: 0 } })
})
