import { shell } from '@shell'
import { it, vi } from 'vitest'
import { createApp, h, type SetupContext } from 'vue'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import '../../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { namedFiles } from '@/native/photos/owners'
import { NativeUI } from '@/native/ui'
import { TABLES } from '@/services/stationManagement/tables'
import VerdictPage from './constructionDetail.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ path: '/constructionDetail', query: { SupervisorTypeID: 't' } }) }))

const VIDEO = '_doc/videos/1_a.mp4'

function openPage() {
  const app = createApp(VerdictPage)
  // The kit's components come with the build.
  app.config.warnHandler = () => undefined
  app.component('VanDialog', (_: object, { slots }: Pick<SetupContext, 'slots'>) => h('dialog', slots.default?.()))
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  return { app, find: (selector: string) => vi.waitUntil(() => document.querySelector<HTMLElement>(selector)) }
}

it('a video whose verdict was being entered when the phone stopped stands there again', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const item = {
    SupervisorTypeCheckItemID: 'i',
    SupervisorTypeID: 't',
    CheckItemName: '钢筋',
    CreateTime: '2026-03-02',
  }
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

  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const after = openPage()
  await after.find('dialog .video')
  after.app.unmount()
})
