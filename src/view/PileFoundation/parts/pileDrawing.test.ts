import { effectScope } from 'vue'
import { expect, it, vi } from 'vitest'
import '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import type { PileDrawing } from '@/services/pileFoundation'
import { usePileDrawing } from './pileDrawing'

const drawingOf = (id: string) => ({ ProjectPicID: id, PicName: id }) as PileDrawing
const site = vi.hoisted(() => ({ asked: [] as string[], picked: '' }))
vi.mock('@/components/choose', () => ({
  choose: () => Promise.resolve(drawingOf(site.picked)),
  usePageOpenerWithChangeListener: () => vi.fn(),
}))
vi.mock('@/services/pileFoundation', async (load) => ({
  ...(await load()),
  findPileDrawing: () => Promise.resolve(drawingOf('a')),
  readPileMarks: (id: string) => Promise.resolve(site.asked.push(id) && []),
}))

it('choosing a drawing, even the same one again, loads its piles and removes the tapped point', async () => {
  const scope = effectScope()
  const page = scope.run(usePileDrawing)!
  await vi.waitFor(() => expect(page.marks.data).toEqual([]))
  for (const id of ['a', 'b']) {
    page.place({ left: 1, top: 1 })
    site.picked = id
    await page.chooseDrawing()
    await vi.waitFor(() => expect([page.pending.value, page.marks.loading]).toEqual([null, false]))
  }
  scope.stop()
  expect(site.asked).toEqual(['a', 'a', 'b'])
})

it('marks that load again remove the point of the accepted pile, but not one that the user has just tapped', async () => {
  const scope = effectScope()
  const page = scope.run(usePileDrawing)!
  await vi.waitFor(() => expect(page.marks.data).toEqual([]))
  const pendingAfterReload = async () => {
    const before = page.marks.data
    page.marks.reload()
    await vi.waitFor(() => expect(page.marks.data).not.toBe(before))
    return page.pending.value
  }
  page.place({ left: 1, top: 1 })
  expect(await pendingAfterReload()).toEqual({ left: 1, top: 1 })
  page.begin()
  expect(await pendingAfterReload()).toBeNull()
  scope.stop()
})

it('the back key first removes the tapped point, and leaves the page only when pressed again', async () => {
  const leave = vi.fn()
  EventUtil.on(EventUtil.ENUMS.BACK_BUTTON, leave)
  const scope = effectScope()
  const page = scope.run(usePileDrawing)!
  page.place({ left: 1, top: 1 })
  pressBack()
  expect([page.pending.value, page.isAsking.value, leave.mock.calls.length]).toEqual([null, false, 0])
  pressBack()
  expect(leave).toHaveBeenCalledTimes(1)
  scope.stop()
  EventUtil.off(EventUtil.ENUMS.BACK_BUTTON, leave)
})
