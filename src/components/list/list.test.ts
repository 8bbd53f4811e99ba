import { AxiosError } from 'axios'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { computed, type EffectScope, effectScope, ref } from 'vue'
import { EventUtil } from '@/app/events'
import type { PagedResult } from '@/app/request'
import { normalizeServerValues } from '@/utils/oneForm'
import { pause } from '@/utils/pause'
import { UserError } from '@/utils/userError'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { type ListOptions, type PageRequest, useList } from './list'
import { type LoadingOptions, useLoader } from './loader'
import { useSelection } from './selection'

interface Row {
  id: number
  name?: string
}

interface Asked<Query> {
  query: Query
  page: PageRequest
  answer: (value: PagedResult<Row> | Row[]) => Promise<void>
  fail: (reason: unknown) => Promise<void>
}

let scope: EffectScope

beforeEach(() => {
  vi.useFakeTimers()
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

const settle = async () => {
  await vi.advanceTimersByTimeAsync(0)
}

/** Opens a list whose responses are given by the test, in any order. */
function openList<Query = undefined>(options: Partial<ListOptions<Row, Query>> = {}) {
  const asked: Asked<Query>[] = []
  const list = scope.run(() =>
    useList<Row, Query>({
      id: 'id',
      pageSize: 3,
      load: (query, page) =>
        new Promise((resolve, reject) => {
          const then =
            <Value>(act: (value: Value) => void) =>
            (value: Value) => (act(value), settle())
          asked.push({ query, page, answer: then(resolve), fail: then(reject) })
        }),
      ...options,
    }),
  )!
  return { list, asked, ids: () => list.rows.map(({ id }) => id) }
}

/** Returns one page of a server's list that holds rows with these ids. */
function pageOf(ids: number[], { PageNumber, PageSize }: PageRequest): PagedResult<Row> {
  return {
    Items: ids.slice((PageNumber - 1) * PageSize, PageNumber * PageSize).map((id) => ({ id })),
    CurrentPage: PageNumber,
    TotalPages: Math.ceil(ids.length / PageSize),
    TotalItems: ids.length,
  }
}

const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1)

describe('the newest query of a list', () => {
  it('starts with an empty list and ignores late responses to older queries', async () => {
    const tab = ref('a')
    const { list, asked, ids } = openList({ query: () => tab.value })
    await asked[0]!.answer([{ id: 1 }])
    tab.value = 'b'
    await settle()
    expect(ids()).toEqual([])
    tab.value = 'c'
    // An outdated request delays the next one for a moment at most.
    await vi.advanceTimersByTimeAsync(1000)
    expect(asked.map(({ query }) => query)).toEqual(['a', 'b', 'c'])
    await asked[2]!.answer([{ id: 3 }])
    await asked[1]!.answer([{ id: 2 }])
    expect([ids(), list.state]).toEqual([[3], 'ready'])
  })

  it('waits for the end of an older request if `oneAtATime` is set', async () => {
    const tab = ref('a')
    const { list, asked, ids } = openList({ query: () => tab.value, oneAtATime: true })
    for (const next of ['b', 'c']) {
      tab.value = next
      await vi.advanceTimersByTimeAsync(60_000)
    }
    expect(asked.map(({ query }) => query)).toEqual(['a'])
    await asked[0]!.answer([{ id: 1 }])
    expect(asked.map(({ query }) => query)).toEqual(['a', 'c'])
    tab.value = 'a'
    await settle()
    await asked[1]!.fail(new Error())
    expect([asked.length, list.failure]).toEqual([2, '获取数据失败'])
    list.retry()
    await settle()
    await asked[2]!.answer([{ id: 2 }])
    expect([asked[2]!.query, ids()]).toEqual(['a', [2]])
  })

  it('keeps the old rows while the user types a search, but not when he changes the tab', async () => {
    const choice = ref({ tab: 'a', text: '' })
    const { asked, ids } = openList({ query: () => choice.value, keepWhileSearching: 'text' })
    await asked[0]!.answer([{ id: 1 }])
    const shownAfter = async (next: typeof choice.value) => {
      choice.value = next
      await settle()
      return ids()
    }
    expect(await shownAfter({ tab: 'a', text: '墙' })).toEqual([1])
    expect(await shownAfter({ tab: 'b', text: '墙' })).toEqual([])
  })

  it('is the only one sent when the query changes several times during a request', async () => {
    const text = ref('')
    const { asked } = openList({ query: () => text.value, keepWhileSearching: true })
    for (const typed of ['墙', '墙面', '墙面裂']) {
      text.value = typed
      await settle()
    }
    await asked[0]!.answer([])
    expect(asked.map(({ query }) => query)).toEqual(['', '墙面裂'])
  })

  it('is sent once when a page changes the query and refreshes at the same moment', async () => {
    const tab = ref('done')
    const { list, asked } = openList({ query: () => tab.value })
    await asked[0]!.answer([])
    tab.value = 'open'
    list.refresh()
    await settle()
    expect(asked.map(({ query }) => query)).toEqual(['done', 'open'])
  })

  it('is not sent while it is null', async () => {
    const project = ref<string | null>(null)
    const { list, asked } = openList({ query: () => project.value })
    await settle()
    expect([asked.length, list.state]).toEqual([0, 'loading'])
    project.value = 'p1'
    await settle()
    expect(asked[0]!.query).toBe('p1')
  })
})

describe('further pages of a list', () => {
  it('are requested one at a time, can be requested again after a failure, and keep the loaded rows', async () => {
    const { list, asked, ids } = openList()
    await asked[0]!.answer(pageOf(upTo(7), asked[0]!.page))
    list.loadMore()
    list.loadMore()
    expect(asked).toHaveLength(2)
    await asked[1]!.fail(new Error('gone'))
    expect([ids(), list.state, list.failure]).toEqual([[1, 2, 3], 'failed', '获取数据失败'])
    list.loadMore()
    expect(asked[2]!.page.PageNumber).toBe(2)
    await asked[2]!.answer(pageOf(upTo(7), asked[2]!.page))
    list.loadMore()
    await asked[3]!.answer(pageOf(upTo(7), asked[3]!.page))
    list.loadMore()
    expect([ids(), list.hasMore, asked.length]).toEqual([upTo(7), false, 4])
  })

  it.each([
    ['before the request', 'before'],
    ['before the response, which lacks that row', 'during'],
    ['after the server has read the rows, so that the response still holds that row', 'late'],
  ])('neither skip nor repeat a row when one is removed %s', async (_, moment) => {
    let server = upTo(10)
    const { list, asked, ids } = openList()
    const leave = (id: number) => {
      server = server.filter((each) => each !== id)
      list.remove(id)
    }
    await asked[0]!.answer(pageOf(server, asked[0]!.page))
    if (moment === 'before') leave(2)
    list.loadMore()
    const early = pageOf(server, asked[1]!.page)
    if (moment !== 'before') leave(2)
    await asked[1]!.answer(moment === 'late' ? early : pageOf(server, asked[1]!.page))
    for (let next = 2; list.hasMore; next++) {
      list.loadMore()
      await asked[next]!.answer(pageOf(server, asked[next]!.page))
    }
    expect(ids()).toEqual([1, 3, 4, 5, 6, 7, 8, 9, 10])
  })

  it('miss no row when one is removed between a failed request and its retry', async () => {
    const { list, asked, ids } = openList()
    await asked[0]!.answer(pageOf(upTo(6), asked[0]!.page))
    list.loadMore()
    await asked[1]!.fail(new Error('gone'))
    list.remove(2)
    list.retry()
    await asked[2]!.answer(pageOf([1, 3, 4, 5, 6], asked[2]!.page))
    list.loadMore()
    await asked[3]!.answer(pageOf([1, 3, 4, 5, 6], asked[3]!.page))
    expect(ids()).toEqual([1, 3, 4, 5, 6])
  })

  it.each([
    ['one', [1, 3, 4, 5, 6, 7, 8, 9, 10]],
    ['more than a page holds', [6, 7, 8, 9, 10]],
    ['all but the last ones', [9, 10]],
  ])('miss no row when other users remove some: %s', async (_, left) => {
    const { list, asked, ids } = openList()
    const answer = async (rows: number[]) => {
      const { page } = asked.at(-1)!
      const found = pageOf(rows, page)
      await asked
        .at(-1)!
        .answer(found.Items.length ? found : { ...found, CurrentPage: 1, TotalPages: 1, TotalItems: 0 })
    }
    await answer(upTo(10))
    list.loadMore()
    await answer(upTo(10))
    while (list.hasMore) {
      list.loadMore()
      while (list.state === 'extending') await answer(left)
    }
    expect(new Set(ids())).toEqual(new Set([...upTo(6), ...left]))
    expect(ids()).toHaveLength(new Set(ids()).size)
  })

  it('are loaded by themselves once the last loaded row was removed', async () => {
    const { list, asked, ids } = openList()
    await asked[0]!.answer(pageOf(upTo(5), asked[0]!.page))
    for (const id of upTo(3)) list.remove(id)
    await asked[1]!.answer(pageOf([4, 5], asked[1]!.page))
    expect(ids()).toEqual([4, 5])
  })

  it('go on after the ninth even if the server sends page numbers as texts', async () => {
    const { list, asked } = openList()
    const page = { Items: [{ id: 1 }], CurrentPage: '9', TotalPages: '10', TotalItems: '28' }
    await asked[0]!.answer(normalizeServerValues(page) as never)
    expect(list.hasMore).toBe(true)
  })
})

describe('a refresh of a list', () => {
  it('keeps the old rows until the new ones arrive, and if it fails', async () => {
    const { list, asked, ids } = openList({ reloadOn: ['_reload_'] })
    await asked[0]!.answer([{ id: 1 }])
    EventUtil.trigger('_reload_')
    await settle()
    expect([ids(), list.state]).toEqual([[1], 'refreshing'])
    await asked[1]!.fail(new Error('gone'))
    expect([ids(), memoryPhone.toasts]).toEqual([[1], ['获取数据失败']])
    list.retry()
    await asked[2]!.fail(new AxiosError('gone', AxiosError.ERR_NETWORK))
    expect([list.state, memoryPhone.toasts]).toEqual(['failed', ['获取数据失败', '获取数据失败']])
    list.retry()
    await asked[3]!.answer([{ id: 2 }])
    expect([ids(), list.failure]).toEqual([[2], ''])
  })

  it('that has failed can be repeated from the end of the rows', async () => {
    const { list, asked } = openList()
    await asked[0]!.answer(pageOf(upTo(7), asked[0]!.page))
    list.refresh()
    await settle()
    await asked[1]!.fail(new Error('gone'))
    list.loadMore()
    expect([asked.length, list.failure]).toEqual([2, '获取数据失败'])
    list.retry()
    expect(asked[2]!.page.PageNumber).toBe(1)
    await asked[2]!.answer(pageOf(upTo(7), asked[2]!.page))
    list.loadMore()
    expect(asked[3]!.page.PageNumber).toBe(2)
  })

  it('keeps the scroll position of a list loaded as a whole, but not of one loaded in pages', async () => {
    const text = ref('a')
    const { list, asked } = openList({ query: () => text.value, keepWhileSearching: true })
    const restartsAfter = async (answer: PagedResult<Row> | Row[]) => {
      await settle()
      await asked.at(-1)!.answer(answer)
      return list.scrollResetCount
    }
    expect(await restartsAfter([{ id: 1 }, { id: 2 }])).toBe(1)
    list.refresh()
    expect(await restartsAfter([{ id: 1 }])).toBe(1)
    text.value = 'b'
    expect(await restartsAfter([{ id: 1 }])).toBe(2)
    list.refresh()
    expect(await restartsAfter(pageOf(upTo(2), { PageNumber: 1, PageSize: 3 }))).toBe(3)
  })

  it('after a change on the page of a message loads all its pages again, and keeps its place', async () => {
    const { list, asked, ids } = openList({ waiting: '' })
    await asked[0]!.answer(pageOf(upTo(9), asked[0]!.page))
    list.loadMore()
    await asked[1]!.answer(pageOf(upTo(9), asked[1]!.page))
    const { reloadCount, scrollResetCount } = list
    EventUtil.trigger('record_change', { id: '7' })
    await settle()
    expect(asked.length).toBe(2)
    EventUtil.trigger('record_change', { id: '5' })
    await vi.advanceTimersByTimeAsync(1000)
    // The user hasn't asked for this: no waiting layer covers the page.
    expect([asked[2]!.page, memoryPhone.views.length]).toEqual([{ PageNumber: 1, PageSize: 6 }, 1])
    await asked[2]!.answer(pageOf([1, 2, 3, 4, 6, 7, 8, 9], asked[2]!.page))
    expect([ids(), list.total]).toEqual([[1, 2, 3, 4, 6, 7], 8])
    expect(list).toMatchObject({ reloadCount, scrollResetCount })
    list.loadMore()
    expect(asked[3]!.page).toEqual({ PageNumber: 3, PageSize: 3 })
    // The running request may miss a further change.
    EventUtil.trigger('record_change', { id: '4' })
    await asked[3]!.answer(pageOf([1, 2, 3, 4, 6, 7, 8, 9], asked[3]!.page))
    await vi.advanceTimersByTimeAsync(1000)
    expect(asked[4]!.page).toEqual({ PageNumber: 1, PageSize: 9 })
    // The server sends a new row first, then the last changed one.
    await asked[4]!.answer(pageOf([10, 4, 1, 2, 3, 6, 7, 8, 9], asked[4]!.page))
    expect(ids()).toEqual([10, 1, 2, 3, 4, 6, 7, 8, 9])
  })

  it('keeps a change made to a row during the request', async () => {
    const { list, asked } = openList()
    await settle()
    await asked[0]!.answer([{ id: 1 }, { id: 2 }])
    list.refresh()
    await settle()
    list.patch(2, { name: 'read' })
    await asked[1]!.answer([{ id: 1 }, { id: 2, name: 'unread' }])
    expect(list.rows).toEqual([{ id: 1 }, { id: 2, name: 'read' }])
    list.refresh()
    await settle()
    await asked[2]!.answer([{ id: 2, name: 'newer' }])
    expect(list.rows).toEqual([{ id: 2, name: 'newer' }])
  })

  it('does not bring back a row that was removed during the request', async () => {
    const { list, asked, ids } = openList()
    await asked[0]!.answer(pageOf(upTo(3), asked[0]!.page))
    list.refresh()
    await settle()
    list.remove(2)
    await asked[1]!.answer(pageOf(upTo(3), asked[1]!.page))
    await asked[2]!.answer([{ id: 1 }, { id: 3 }])
    expect(ids()).toEqual([1, 3])
  })
})

it('`patch` changes a row without moving it', async () => {
  const { list, asked } = openList()
  await asked[0]!.answer([
    { id: 1, name: 'a' },
    { id: 2, name: 'b' },
  ])
  list.patch(1, { name: 'c' })
  list.patch(9, { name: 'nobody' })
  expect(list.rows).toEqual([
    { id: 1, name: 'c' },
    { id: 2, name: 'b' },
  ])
})

it('ticks stay when further pages are loaded, and are removed by a refresh', async () => {
  const { list, asked } = openList()
  const selection = scope.run(() => useSelection(list))!
  await asked[0]!.answer(pageOf(upTo(4), asked[0]!.page))
  selection.toggleAll()
  list.loadMore()
  await asked[1]!.answer(pageOf(upTo(4), asked[1]!.page))
  expect([selection.rows.length, selection.all]).toEqual([3, false])
  list.refresh()
  await settle()
  await asked[2]!.answer(pageOf(upTo(4), asked[2]!.page))
  expect(selection.rows).toEqual([])
})

it('`toggleAll` ticks only allowed rows, and lasting ticks stay on rows that a refresh returns', async () => {
  const { list, asked } = openList()
  const allows = ({ name }: { name?: string }) => name !== 'done'
  const selection = scope.run(() => useSelection(list, { allows, keepsTicks: true, independentAll: true }))!
  await asked[0]!.answer([{ id: 1 }, { id: 2 }, { id: 3, name: 'done' }, { id: 4 }])
  selection.toggleAll()
  selection.toggle(list.rows[0]!)
  expect([selection.rows.map(({ id }) => id), selection.all]).toEqual([[2, 4], true])
  selection.toggle(list.rows[0]!)
  list.refresh()
  await settle()
  await asked[1]!.answer([{ id: 1 }, { id: 2, name: 'done' }, { id: 3 }])
  expect([selection.rowsInTickedOrder.map(({ id }) => id), selection.all]).toEqual([[1], true])
  selection.toggleAll()
  expect([selection.rows, selection.all]).toEqual([[], false])
})

it('rows of an earlier search are marked as outdated', async () => {
  const DocName = ref('a')
  const { list, asked } = openList({ query: () => ({ DocName: DocName.value }), keepWhileSearching: 'DocName' })
  await asked[0]!.answer([{ id: 1 }])
  DocName.value = 'ab'
  await settle()
  expect([list.rows.length, list.outdated]).toEqual([1, true])
  await asked[1]!.answer([{ id: 2 }])
  expect([list.rows, list.outdated]).toEqual([[{ id: 2 }], false])
})

it('deeply reactive data report changes that the page makes in place', async () => {
  const load = () => Promise.resolve([{ title: '钢筋', Deduction: 0 }])
  const loader = scope.run(() => useLoader({ load, deeplyReactive: true }))!
  const sum = scope.run(() => computed(() => loader.data?.reduce((points, { Deduction }) => points + Deduction, 0)))!
  await settle()
  expect(sum.value).toBe(0)
  loader.data![0]!.Deduction = 3
  expect(sum.value).toBe(3)
})

describe('a failed request', () => {
  it('of another loader on the page is repeated with the list, unless its component was removed', async () => {
    const fails = () => vi.fn().mockRejectedValueOnce(new Error()).mockResolvedValue(41)
    const [figures, closed] = [fails(), fails()]
    const total = scope.run(() => useLoader({ load: figures, silent: true }))!
    const sheet = effectScope()
    sheet.run(() => useLoader({ load: closed, silent: true }))
    const { list, asked } = openList()
    await asked[0]!.fail(new Error())
    sheet.stop()
    expect(figures).toHaveBeenCalledOnce()

    list.retry()
    await settle()
    expect(total.data).toBe(41)
    expect(closed).toHaveBeenCalledOnce()
    await asked[1]!.fail(new Error())
    list.retry()
    expect(figures).toHaveBeenCalledTimes(2)
  })

  const open = (load: () => Promise<string>, manners: LoadingOptions = {}) =>
    scope.run(() => useLoader({ load, ...manners }))!
  const refusal = { data: { State: 2, Msg: '没有权限' } }
  const silence = new AxiosError('gone', AxiosError.ERR_NETWORK)

  it.each<[string, unknown, LoadingOptions['failure'], string, string[]]>([
    ['a refusal', refusal, undefined, '没有权限', []],
    ['an unreachable server', silence, undefined, '获取数据失败', ['获取数据失败']],
    [
      'an error of the phone with a message',
      new UserError('已不在手机上'),
      undefined,
      '已不在手机上',
      ['获取数据失败'],
    ],
    ["a refusal, with the page's own text", refusal, '获取统计失败', '没有权限', ['获取统计失败']],
    ["an unreachable server, with the page's own text", silence, '获取统计失败', '获取统计失败', ['获取统计失败']],
  ])('shows the right texts for %s', async (_, reason, failure, inPlace, toasts) => {
    const loader = open(() => Promise.reject(reason as Error), { failure })
    await settle()
    expect([loader.failure, loader.loading, memoryPhone.toasts]).toEqual([inPlace, false, toasts])
  })

  it('is repeated when a network comes, without a waiting layer, and not below another page or after a refusal', async () => {
    const connect = (state: typeof EventUtil.NETWORK.NOW) => {
      EventUtil.NETWORK.NOW = state
      EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
      return settle()
    }
    await connect(EventUtil.NETWORK.OFFLINE)
    const load = vi.fn<() => Promise<string>>(() => Promise.reject(silence))
    const loader = open(load, { waiting: '' })
    await settle()
    memoryPhone.current.covered = true
    await connect(EventUtil.NETWORK.WIFI)
    expect(load).toHaveBeenCalledOnce()

    load.mockImplementation(() => pause(5000).then(() => 'figures'))
    memoryPhone.current.covered = false
    window.dispatchEvent(new Event('focus'))
    await vi.advanceTimersByTimeAsync(2000)
    expect([loader.loading, memoryPhone.views.length]).toEqual([true, 1])
    await vi.advanceTimersByTimeAsync(3000)
    expect(loader.data).toBe('figures')

    load.mockRejectedValueOnce(refusal)
    loader.reload()
    await settle()
    await connect(EventUtil.NETWORK.OFFLINE)
    await connect(EventUtil.NETWORK.WIFI)
    expect(load).toHaveBeenCalledTimes(3)
  })

  it('a slow request removes its waiting layer as soon as the response arrives', async () => {
    let answer: (figures: string) => void = () => {}
    open(
      () =>
        new Promise((resolve) => {
          answer = resolve
        }),
      { waiting: '正在获取列表' },
    )
    await vi.advanceTimersByTimeAsync(1000)
    const [, layer] = memoryPhone.views
    answer('figures')
    await vi.advanceTimersByTimeAsync(1000)
    expect([layer?.closed, memoryPhone.views.length]).toEqual([true, 1])
  })
})
