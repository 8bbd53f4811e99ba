/*
 * Writes an opinion, closes the page without sending it, and opens the page again for two steps of
 * the approval. The text is kept in the phone's database and may be offered only where `seen`
 * equals the value under which it was written. The other step must show its default text.
 */
import { shell } from '@shell'
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import '../../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { NativeUI } from '@/native/ui'
import OpinionPage from './communicate.vue'

const query = { FlowID: 'f', Status: '2', document: 'd', seen: 'submitted' }
vi.mock('vue-router', () => ({ useRoute: () => ({ path: '/communicate', query }) }))

function openPage(seen: string) {
  query.seen = seen
  const app = createApp(OpinionPage)
  // The kit's components come with the build.
  app.config.warnHandler = () => undefined
  const fields: ((text: string) => void)[] = []
  // Stands in for the kit's input. It renders its value as text, so `textContent` shows it, and
  // keeps the update handler of each rendering, so that `write` can act as the user with the
  // latest one.
  app.component('VanField', (_: object, { attrs }: { attrs: Record<string, unknown> }) => {
    fields.push(attrs['onUpdate:modelValue'] as (text: string) => void)
    return String(attrs['model-value'] ?? attrs.modelValue)
  })
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  return { app, root, write: async (text: string) => (await vi.waitUntil(() => fields.at(-1)))(text) }
}

it('an opinion that a stopped phone has left is offered for its own step of the approval alone', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const before = openPage('submitted')
  await before.write('单价已核对')
  // A failing select counts as no entry yet, so the wait goes on until the opinion is stored.
  await vi.waitUntil(async () => (await DBUtils.sql.select('t_local_entry').catch(() => [])).length)
  before.app.unmount()

  const next = openPage('approved by himself')
  const same = openPage('submitted')
  await vi.waitFor(() => expect(same.root.textContent).toContain('单价已核对'))
  expect(next.root.textContent).toContain('同意审批')
  // Two pages were opened, but only the one for the same step may ask.
  expect(ask).toHaveBeenCalledOnce()
  for (const { app } of [next, same]) app.unmount()
})
