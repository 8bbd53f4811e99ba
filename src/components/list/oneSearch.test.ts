/*
 * Runs `useSequentialSearch` on a list whose loads stay pending until the test settles them
 * through `asked`, so that typing can overtake a search.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { type EffectScope, effectScope, nextTick, ref } from 'vue'
import { useList } from './list'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useSequentialSearch } from './oneSearch'

let scope: EffectScope
beforeEach(() => {
  memoryPhone.reset()
  scope = effectScope()
})
afterEach(() => scope.stop())

it('a slow search is followed by one for the text typed last, without those in between', async () => {
  const [typed, searched] = [ref(''), ref('')]
  const asked: [text: string, settle: (failure?: Error) => void][] = []
  const list = scope.run(() =>
    useList<{ id: number }, string>({
      id: 'id',
      keepWhileSearching: true,
      query: () => searched.value,
      load: (text) =>
        new Promise((resolve, reject) => {
          asked.push([text, (failure) => (failure ? reject(failure) : resolve([]))])
        }),
    }),
  )!
  scope.run(() => useSequentialSearch(typed, searched, list))
  const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))
  asked[0]![1]()
  await pause(0)
  for (const text of ['高', '高处', '高处作']) {
    typed.value = text
    // Lets the watcher of `typed` run for each text; otherwise it would see just the last one.
    await nextTick()
  }
  await pause(600)
  expect(asked.map(([text]) => text)).toEqual(['', '高'])
  // A failure ends a search as well: `search` then compares `searched` with the current text and
  // asks for 高处作, so 高处 is skipped.
  asked[1]![1](new Error('gone'))
  await pause(0)
  expect(asked.map(([text]) => text)).toEqual(['', '高', '高处作'])
})
