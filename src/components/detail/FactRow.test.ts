import { expect, it } from 'vitest'
import { createApp } from 'vue'
import FactRow from './FactRow.vue'

it.each<[value: string | number | null, shown: string]>([
  [0, '0'],
  ['', ''],
  [null, ''],
])('a row with the value %j shows “%s”', (value, shown) => {
  const app = createApp(FactRow, { label: '深度', value })
  const root = document.createElement('div')
  app.mount(root)
  expect(root.textContent).toBe(`深度${shown}`)
  app.unmount()
})
