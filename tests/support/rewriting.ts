import type { SampleServer } from '../../server/start'
import type { TestPhone } from './site'

/** Changes every response of the server's actions that the phone gets from now on. */
export const rewriteResponses = (phone: TestPhone, server: SampleServer, rewrite: (answer: object) => object) =>
  phone.context.route('**/MORV.Api.*/**', async (route) => {
    const { pathname, search } = new URL(route.request().url())
    const response = await route.fetch({ url: server.url + pathname + search })
    const answer = (await response.json().catch(() => null)) as object | null
    await route.fulfill(answer ? { response, json: rewrite(answer) } : { response })
  })
