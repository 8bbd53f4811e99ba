import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, type SetupContext } from 'vue'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { namedFiles } from '@/native/photos/owners'
import { NativeUI } from '@/native/ui'
import { leaveConstructions } from '@/services/stationManagement'
import { TABLES } from '@/services/stationManagement/tables'
import VerdictPage from './constructionDetail.vue'

const query = { SupervisorTypeID: 't', path: 'watch', callEvent: 'judged' }
vi.mock('vue-router', () => ({ useRoute: () => ({ path: '/constructionDetail', query }) }))

const VIDEO = '_doc/videos/1_a.mp4'

function openPage() {
  const app = createApp(VerdictPage)
  // The kit's components come with the build.
  app.config.warnHandler = () => undefined
  app.component('VanDialog', (_: object, { slots, attrs }: Pick<SetupContext, 'slots' | 'attrs'>) =>
    h('dialog', [
      slots.default?.(),
      h('button', { class: 'done', onClick: () => (attrs['before-close'] as (action: string) => void)('confirm') }),
    ]),
  )
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  return { app, find: (selector: string) => vi.waitUntil(() => document.querySelector<HTMLElement>(selector)) }
}

const item = {
  SupervisorTypeCheckItemID: 'i',
  SupervisorTypeID: 't',
  CheckItemName: '钢筋',
  CreateTime: '2026-03-02',
}

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏' }))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
})

it('a video whose verdict was being entered when the phone stopped stands there again', async () => {
  await DBUtils.saveRecords(TABLES.CHECK_ITEMS, 'SupervisorTypeCheckItemID', item)
  vi.spyOn(NativeUI, 'showList').mockImplementation((list) => Promise.resolve((list as never[]).at(-1)!))
  vi.spyOn(NativeUI, 'showWaiting').mockReturnValue({ close: () => Promise.resolve() } as never)
  vi.spyOn(NativeUtil, 'recordVideo').mockResolvedValue(VIDEO)

  const before = openPage()
  ;(await before.find('.pass')).click()
  ;(await before.find('dialog [aria-label="添加"]')).click()
  await before.find('dialog .video')
  await vi.waitUntil(async () => (await namedFiles()).has(VIDEO))
  before.app.unmount()

  const after = openPage()
  await after.find('dialog .video')
  after.app.unmount()
})

it('verdicts that a stopped phone has left go on beside what colleagues have found since, and what is gone from the catalogue stays', async () => {
  await DBUtils.saveRecords(TABLES.CHECK_ITEMS, 'SupervisorTypeCheckItemID', item)
  const found = (CreaterID: string, id = 'i') => ({ SupervisorTypeCheckItemID: id, CreaterID, IsComplete: 1 }) as never
  leaveConstructions([found('her'), found('him', 'gone')])
  const before = openPage()
  ;(await before.find('.pass')).click()
  ;(await before.find('dialog .done')).click()
  await vi.waitUntil(async () => JSON.stringify(await DBUtils.sql.select('t_local_entry')).includes('周敏'))
  before.app.unmount()

  leaveConstructions([found('her'), found('another'), found('him', 'gone')])
  const after = openPage()
  await vi.waitUntil(() => document.querySelectorAll('article').length === 3)
  const tell = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  const [, , { list, unlisted }] = tell.mock.lastCall as unknown as [
    string,
    string,
    Record<string, { CreaterID: string }[]>,
  ]
  expect([list, unlisted].map((rows) => rows!.map(({ CreaterID }) => CreaterID))).toEqual([
    ['her', 'another', 'me'],
    ['him'],
  ])
  after.app.unmount()
})
