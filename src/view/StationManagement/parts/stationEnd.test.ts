import { expect, it, vi } from 'vitest'
import type { LocalStation } from '@/services/stationManagement/records'
import { settleEnd } from './stationEnd'

const mocks = vi.hoisted(() => ({ SupervisorLogCreate: vi.fn(), SupervisorLogGet: vi.fn(), showDialog: vi.fn() }))
vi.mock('@/services/stationManagement/upload', () => ({ SupervisorLogCreate: mocks.SupervisorLogCreate }))
vi.mock('@/services/stationManagement/lists', () => ({ SupervisorLogGet: mocks.SupervisorLogGet }))
const store = vi.hoisted(() => ({ saveStation: vi.fn(), clearSent: vi.fn() }))
vi.mock('@/services/stationManagement/store', () => store)
vi.mock('@/native/ui', () => ({ NativeUI: { showDialog: mocks.showDialog } }))

it.each([
  ['hers', 0, 0, true],
  ['his', 1, 1, true],
  ['his, after she has changed hers once more', 1, 1, false],
  ['neither', -1, 0, false],
])(
  'of two people who complete a watch the second one chooses whose time counts: %s',
  async (_, answer, sendings, isSettled) => {
    vi.clearAllMocks()
    const now = {
      SupervisorLogID: 'w',
      Version: 5,
      Status: 2,
      IsCompleted: 1,
      CompleteTime: '2026-03-01 12:00',
      EndName: '周敏',
    }
    mocks.SupervisorLogGet.mockResolvedValue({
      SupervisorLog: now,
      CheckDataList: [],
      ConstructionList: [{ Attachment: '[{"FileUrl":"a.jpg"}]', ImgList: null }],
    })
    mocks.showDialog.mockResolvedValue(answer)
    const mine = {
      SupervisorLog: { ...now, Version: 4, CompleteTime: '2026-03-01 13:00', Remark: '夜间浇筑' },
    } as unknown as LocalStation
    mocks.SupervisorLogCreate.mockImplementation(({ SupervisorLog }: LocalStation) => {
      if (isSettled) mocks.SupervisorLogGet.mockResolvedValue({ SupervisorLog })
      return Promise.resolve()
    })
    expect(await settleEnd(mine)).toMatch(isSettled ? /^$/ : /已存为草稿$/)
    // A phone that ends at the question still has his version.
    expect([store.saveStation, store.clearSent].map(({ mock }) => mock.calls)).toEqual([
      [[mine]],
      isSettled ? [[mine]] : [],
    ])
    expect(mocks.showDialog.mock.lastCall![1]).toMatch(/周敏.*12:00/)
    expect(mocks.SupervisorLogCreate).toHaveBeenCalledTimes(sendings)
    if (sendings) {
      expect(mocks.SupervisorLogCreate.mock.lastCall![0]).toMatchObject({
        SupervisorLog: { Version: 5, CompleteTime: '2026-03-01 13:00', Remark: '夜间浇筑' },
        ConstructionList: [{ ImgList: [{ FileUrl: 'a.jpg' }] }],
      })
    }
  },
)
