import type { SampleServer } from '../../server/start'
import type { TestPhone } from './site'

/** Would run if any page took it for markup. */
export const HOSTILE = '<img src="/none" onerror="top.ranHere = true">'

const isForPeople = /[\u4e00-\u9fff]/

/** Adds it to each text that somebody could have written; what holds records as JSON stays readable. */
export function madeHostile(value: unknown): unknown {
  if (typeof value === 'string') return isForPeople.test(value) && !/^\s*[[{]/.test(value) ? value + HOSTILE : value
  if (Array.isArray(value)) return value.map(madeHostile)
  if (!value || typeof value !== 'object') return value
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, madeHostile(field)]))
}

/** From now on every answer that this phone gets is full of such texts. */
export const answerWithHostileTexts = (phone: TestPhone, server: SampleServer) =>
  phone.context.route('**/MORV.Api.*/**', async (route) => {
    const { pathname, search } = new URL(route.request().url())
    const response = await route.fetch({ url: server.url + pathname + search })
    const answer = await response.json().catch(() => null) as object | null
    await route.fulfill(answer ? { response, json: { ...answer, ...madeHostile(contents(answer)) as object } } : { response })
  })

const contents = ({ PostContent, Callback }: { PostContent?: unknown; Callback?: unknown }) => ({ PostContent, Callback })
