import { shell } from '@shell'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { heldPhotos } from '@/native/photos/held'
import { NativeUI } from '@/native/ui'
import { unsentWork } from '@/services/clearing'
import { pause } from '@/utils/pause'
import { useForm } from './form'
import { noteLeftEntries, usePageName } from './keptEntry'

const { route } = vi.hoisted(() => ({ route: { path: '/reply', query: {} } }))
vi.mock('vue-router', () => ({ useRoute: () => route }))

const ask = vi.spyOn(NativeUI, 'showDialog')
const send = vi.fn<(values: { saveLocalTime: string; text: string }) => Promise<unknown>>()

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  ask.mockReset()
  send.mockReset().mockResolvedValue({})
})

let openings = 0
async function openForm() {
  const page = (memoryPhone.current = memoryPhone.create({ id: `form ${++openings}`, address: '' }))
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const form = scope.run(() =>
    useForm({ values: { saveLocalTime: `key ${openings}`, text: '' }, entry: 'feedback', send }),
  )!
  await vi.waitUntil(() => form.ready)
  return { form, page, stop: () => scope.stop() }
}

it('whoever types and goes back at once is not asked about it later', async () => {
  const { form, page } = await openForm()
  form.values.text = '手滑'
  await nextTick()
  page.close()
  await pause(600)
  expect(await unsentWork()).toBe(0)
})

async function startSending(text: string) {
  const page = await openForm()
  page.form.values.text = text
  await nextTick()
  send.mockReturnValueOnce(new Promise(() => {}))
  void page.form.submit()
  await vi.waitUntil(() => send.mock.calls.length)
  return page
}

async function stopPhoneWhileSending(text: string) {
  const { form, stop } = await startSending(text)
  stop()
  return form.values.saveLocalTime
}

it('what a stopped phone was sending stands in the form again, and goes under its key', async () => {
  const saveLocalTime = await stopPhoneWhileSending('闪退')
  expect([await noteLeftEntries(), await noteLeftEntries()]).toEqual([true, false])
  ask.mockResolvedValueOnce(1)
  const { form } = await openForm()
  await vi.waitUntil(() => form.values.text)
  await form.submit()
  expect(send.mock.lastCall![0]).toEqual({ saveLocalTime, text: '闪退' })
  expect(await unsentWork()).toBe(0)
})

it('whoever begins anew sends a record of its own', async () => {
  const before = await stopPhoneWhileSending('闪退')
  ask.mockResolvedValueOnce(0)
  const { form } = await openForm()
  await vi.waitUntil(async () => !(await unsentWork()))
  expect(form.values.text).toBe('')
  expect(form.values.saveLocalTime).not.toBe(before)
})

it('a finger that was on its way to the page throws nothing away', async () => {
  await stopPhoneWhileSending('闪退')
  ask
    .mockImplementationOnce((_title, _question, _buttons, onCreated) => {
      const dialog = memoryPhone.create({ id: 'dialog', address: '' })
      onCreated!(dialog)
      dialog.show()
      return Promise.resolve(0)
    })
    .mockResolvedValueOnce(1)
  const { form } = await openForm()
  await vi.waitFor(() => expect(form.values.text).toBe('闪退'))
})

it('whoever leaves the page while it sends is not asked about it later', async () => {
  const { page } = await startSending('闪退')
  expect(await unsentWork()).toBe(1)
  page.close()
  await vi.waitUntil(async () => !(await unsentWork()))
  await openForm()
  expect(ask).not.toHaveBeenCalled()
})

it('what nobody has come back for ends after a month, and leaves its photos to the album', async () => {
  const photo = { target: '_doc/camera/1767000000000_1.jpg' }
  const { form, stop } = await openForm()
  Object.assign(form.values, { pics: [photo] })
  await vi.waitUntil(unsentWork)
  stop()
  await noteLeftEntries()
  await noteLeftEntries()
  expect([await unsentWork(), heldPhotos()]).toEqual([1, []])
  const later = Date.now() + 31 * 24 * 3600 * 1000
  vi.spyOn(Date, 'now').mockReturnValueOnce(later)
  expect(await noteLeftEntries()).toBe(false)
  expect([await unsentWork(), heldPhotos()]).toEqual([0, [{ source: photo.target }]])
})

const LEAK = { id: 'leak', type: '3' }
it.each<[string, object, string, boolean]>([
  [
    'from another page, and with a network',
    { ...LEAK, parent: 'todos', call: 'reload', seen: 'r', onLine: '1' },
    'g',
    true,
  ],
  ['for another record', { ...LEAK, id: 'crack' }, 'g', false],
  ['for another step', { ...LEAK, type: '7' }, 'g', false],
  ['in another group', LEAK, 'other', false],
])(
  'what was left on a page belongs to its record, its step and its group: opened %s',
  (_, query, TopOrgID, isOffered) => {
    const nameFor = (own: object, group: string) => {
      route.query = own
      memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { TopOrgID: group } }))
      return usePageName()
    }
    expect(nameFor(query, TopOrgID) === nameFor(LEAK, 'g')).toBe(isOffered)
  },
)
