import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp, nextTick } from 'vue'
import { Field } from 'vant'
import '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import Declarations from './index.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

let root: HTMLElement
let app: App
const asked = (field: string) =>
  post.mock.calls.map(([, { PostContent }]) => (PostContent as Record<string, string | null>)[field])

beforeEach(() => {
  post.mockReset().mockResolvedValue({ PostContent: { Items: [], CurrentPage: 1, TotalPages: 1, TotalItems: 0 } })
  root = document.body.appendChild(document.createElement('div'))
  app = createApp(Declarations)
  app.use(Field)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  return vi.waitFor(() => expect(asked('ApplyTimeStart')).toEqual([null]))
})
afterEach(() => app.unmount())

it('a filter tapped in the panel takes effect with the next reload of the list', async () => {
  const tap = async (text: string) =>
    vi.waitFor(() => [...root.querySelectorAll('button')].find((button) => button.textContent.trim() === text)!.click())
  await tap('筛选')
  await tap('今天')
  await tap('筛选')
  expect(asked('ApplyTimeStart')).toEqual([null])
  EventUtil.trigger('_p_i_r_l_')
  await vi.waitFor(() => expect(asked('ApplyTimeStart')).toEqual([null, expect.stringMatching(/ 00:00:00$/)]))
})

it('text typed during a search is searched for once, after that search has ended', async () => {
  const field = root.querySelector('input')!
  const type = async (text: string) => {
    field.value = text
    field.dispatchEvent(new Event('input'))
    await nextTick()
  }
  let end: (answer: object) => void = () => undefined
  post.mockReturnValueOnce(
    new Promise((resolve) => {
      end = resolve
    }),
  )
  for (const text of ['桩', '桩基', '桩基工']) await type(text)
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(asked('KeyWord')).toEqual([null, '桩'])
  end({ PostContent: { Items: [], CurrentPage: 1, TotalPages: 1, TotalItems: 0 } })
  await vi.waitFor(() => expect(asked('KeyWord')).toEqual([null, '桩', '桩基工']))
})
