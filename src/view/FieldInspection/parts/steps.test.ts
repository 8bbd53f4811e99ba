import { shell } from '@shell'
import { expect, it, vi } from 'vitest'
import { type Component, createApp, h } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { NativeUI } from '@/native/ui'
import { STEP } from '@/services/checkProblems'
import childCommit from '../childCommit.vue'
import problemCommunicate from '../problemCommunicate.vue'

const route = vi.hoisted(() => ({ path: '', query: {} }))
vi.mock('vue-router', () => ({ useRoute: () => route }))

interface Field {
  modelValue: string
  'onUpdate:modelValue': (text: string) => void
}
const VanField = ({ modelValue: value, 'onUpdate:modelValue': change }: Field) =>
  h('textarea', { value, onInput: ({ target }: Event) => change((target as HTMLTextAreaElement).value) })
VanField.props = ['modelValue', 'onUpdate:modelValue']

function open(page: Component, path: string, query: object) {
  Object.assign(route, { path, query })
  const root = document.createElement('div')
  const app = createApp(page)
  // The kit's components come with the build.
  app.config.warnHandler = () => undefined
  app.component('VanField', VanField)
  app.mount(root)
  return { app, field: () => root.querySelector('textarea') }
}

it('what was written in a basement when the phone stopped is offered on the page that opens with a network', async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const below = open(problemCommunicate, '/problemCommunicate', {
    CheckProblemID: 'leak',
    ProblemTrackingType: String(STEP.REPLY),
  })
  await vi.waitUntil(below.field)
  below.field()!.value = '已重新做防水'
  below.field()!.dispatchEvent(new Event('input'))
  await vi.waitUntil(async () => (await DBUtils.sql.select('t_local_entry')).length)
  below.app.unmount()

  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const above = open(childCommit, '/problemChildCommit', { id: 'leak', type: String(STEP.REPLY), pid: 'p' })
  await vi.waitFor(() => expect(above.field()?.value).toBe('已重新做防水'))
  above.app.unmount()
})
