import { describe, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import type { OrgType } from '@/app/permissions'
import type { Project } from '@/services/projects'
import Report from '../report.vue'
import { defaultReportScope } from './scope'
import { reportTilesForUser } from './tiles'

const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const organisation = (id: string, parentid: string, OrgType: OrgType = 3) => ({
  id,
  parentid,
  OrgType,
  name: `name ${id}`,
  TopOrgID: 'top',
})
const project = { ProID: 'p', RegionOrgID: 'east', AreaOrgName: '华东区域' } as Project

describe('whose figures the report tab shows', () => {
  it.each([
    ['people of the group', organisation('top', '0'), null, { id: 'top', name: 'name top', isGroup: true }],
    ['people of a region', organisation('west', 'top'), project, { id: 'west', name: 'name west', isGroup: false }],
    ['people of a project', organisation('office', 'east'), project, { id: 'east', name: '华东区域', isGroup: false }],
    ['people of a project who have chosen none', organisation('office', 'east'), null, null],
    ['a contractor', organisation('firm', 'top', 1), project, null],
    ['a supervisor', organisation('firm', 'top', 4), project, null],
  ])('%s see the figures of the right organisation first', (_, place, current, scope) => {
    expect(defaultReportScope({ OrgModel: place }, current)).toEqual(scope)
  })
})

it('people of the owner see the reports that they have a right to, and others see none', () => {
  const titles = (OrgType: OrgType, ...codes: string[]) =>
    reportTilesForUser({
      ID: '',
      UserName: '',
      OrgModel: organisation('top', '0', OrgType),
      AuthList: codes.map((AuthorityCode) => ({ AuthorityCode })),
    }).map(({ title }) => title)
  expect(titles(3, '800709', '800705', '800102')).toEqual(['检查问题', '进度管理'])
  expect(titles(3, '800102')).toEqual([])
  expect(titles(1, '800705')).toEqual([])
})

it('the open report tab loads its figures again when the user comes back on another day', async () => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const user = { ID: 'me', OrgModel: organisation('west', 'top'), AuthList: [{ AuthorityCode: '800709' }] }
  memoryPhone.storage.set('UserInfo', JSON.stringify(user))
  memoryPhone.current.show()
  post.mockResolvedValue({ PostContent: 0 })
  const app = createApp(Report)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(document.createElement('div'))
  await vi.waitFor(() => expect(post).toHaveBeenCalled())
  await new Promise((resolve) => setTimeout(resolve, 20))
  post.mockClear()
  vi.useFakeTimers({ now: Date.now() + 3 * 86_400_000, toFake: ['Date'] })
  dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(post).toHaveBeenCalledWith('ScheduleGetScheduleCount', expect.anything()))
  vi.useRealTimers()
  app.unmount()
})
