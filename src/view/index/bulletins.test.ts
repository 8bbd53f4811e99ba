import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { http } from '@/app/request'
import type { Project } from '@/services/projects'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useBulletins } from './bulletins'

beforeEach(() => {
  memoryPhone.reset()
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

it('a workbench that was in front all night tells what has been announced and withdrawn since', async () => {
  memoryPhone.current.show()
  let announced: string[] | null = ['停电通知']
  http.defaults.adapter = (config) => {
    if (!announced) return Promise.reject(new Error('gone'))
    const PostContent = announced.map((name) => ({ AnnouncementID: name, AnnouncementName: name }))
    return Promise.resolve({ data: { State: 1, PostContent }, status: 200, statusText: '', headers: {}, config })
  }
  const scope = effectScope()
  const { bulletins, getNoticeList } = scope.run(() => useBulletins(ref({ ProID: 'p' } as Project), ref(true)))!
  await getNoticeList()
  async function takenOut(hours = 8) {
    vi.setSystemTime(Date.now() + hours * 3_600_000)
    dispatchEvent(new Event('focus'))
    await vi.advanceTimersByTimeAsync(20)
    return bulletins.value.map(({ AnnouncementName }) => AnnouncementName)
  }
  announced = ['台风预警']
  expect(await takenOut(0)).toEqual(['停电通知'])
  expect(await takenOut()).toEqual(['台风预警'])
  announced = null
  expect(await takenOut()).toEqual(['台风预警'])
  scope.stop()
})
