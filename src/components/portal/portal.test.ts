import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, defineAsyncComponent, defineComponent, h, nextTick, type Component } from 'vue'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { PortalFrame, usePortalProject } from '.'

beforeEach(() => memoryPhone.reset())

/** A tab's view that records its project and each value of `visible`. */
function view(notes: unknown[][]) {
  return defineComponent({
    props: { visible: Boolean },
    setup(props) {
      const { ProID } = usePortalProject()
      return () => {
        notes.push([ProID, props.visible])
        return h('p', String(ProID))
      }
    },
  })
}

function open(place: object | null, views: Component[]) {
  if (place) NativeUtil.session('areaPoint', place)
  const root = document.createElement('div')
  const tabs = views.map((each, index) => ({ key: index + 1, name: `标签${index + 1}`, view: each }))
  createApp({ render: () => h(PortalFrame, { tabs }) }).mount(root)
  const selected = () =>
    [...root.querySelectorAll('[role=tab]')].findIndex((tab) => tab.getAttribute('aria-selected') === 'true')
  return {
    selected,
    tap: async (index: number) => {
      root.querySelectorAll<HTMLElement>('[role=tab]')[index]!.click()
      await nextTick()
    },
  }
}

it.each([
  [undefined, 0],
  [0, 0],
  [2, 1],
  ['2', 1],
  [6, -1],
])('a portal opened with tab %s begins at index %s', (tabIndex, place) => {
  const seen: unknown[][][] = [[], []]
  const { selected } = open({ ProID: 'a', tabIndex }, seen.map(view))
  expect(selected()).toBe(place)
  expect(seen.map((notes) => notes.at(-1)![1])).toEqual([place === 0, place === 1])
})

it('all tabs keep their project and their state, even if the code of one loads after another portal was opened', async () => {
  const notes: unknown[][][] = [[], []]
  let arrive: (code: Component) => void = () => {}
  const late = defineAsyncComponent(
    () =>
      new Promise<Component>((resolve) => {
        arrive = resolve
      }),
  )
  const { tap } = open({ ProID: 'a' }, [view(notes[0]!), late])
  NativeUtil.session('areaPoint', { ProID: 'b' })
  arrive(view(notes[1]!))
  await vi.waitFor(() => expect(notes[1]).toEqual([['a', false]]))
  await tap(1)
  await tap(0)
  expect(notes).toEqual([
    [
      ['a', true],
      ['a', false],
      ['a', true],
    ],
    [
      ['a', false],
      ['a', true],
      ['a', false],
    ],
  ])
})
