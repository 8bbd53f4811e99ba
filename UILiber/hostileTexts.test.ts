import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Json } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { HOSTILE_TEXTS, showsHostileTextsAsText } from '../tests/support/hostileTexts'
import { memoryPhone } from '../tests/support/memoryPhone'

const texts = [...HOSTILE_TEXTS]
const all = texts.join('\n')
const list = { dialogContent: texts }
const input = { inputTitle: all, inputType: 'text', tips: all, max: null, warnTip: all, start: all }

/** The content that each dialog page gets to show; null for a page without texts. */
const pages: Record<string, Record<string, Json> | null> = {
  dialog: {
    dialogTitle: all,
    dialogContent: [all, { strong: all }],
    dialogButtons: [...texts, { text: all, tone: 'loses' }],
  },
  list,
  meunList: list,
  titleList: list,
  input,
  inputModal: { ...input, contentList: texts, isMustSelectTip: all, verificationCallKey: 'key' },
  waiting: { clickClose: true },
  videoMonitor: null,
}

const named = (ending: string) =>
  readdirSync(import.meta.dirname)
    .filter((file) => file.endsWith(ending))
    .map((file) => file.slice(0, -ending.length))

beforeEach(() => {
  vi.resetModules()
  memoryPhone.reset()
})

it.each(named('.html'))('%s shows markup in a text as plain text', async (page) => {
  const extras = pages[page]
  if (extras === null) return
  memoryPhone.current = memoryPhone.create({ id: page, address: '', extras: { ...extras, callbackHandlerKey: 'key' } })
  const markup = readFileSync(join(import.meta.dirname, `${page}.html`), 'utf8')
  const [, body = '', script] = /<body>(.*)<script type="module" src="\.\/(\w+)\.ts"/s.exec(markup)!
  document.body.innerHTML = body
  await import(/* @vite-ignore */ `./${script}.ts`)
  memoryPhone.current.call('setText', all)
  expect(showsHostileTextsAsText(document.body)).toBe(true)
})
