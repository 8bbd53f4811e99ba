import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { pageAddress } from '@/native/addresses'
import { pause } from '@/utils/pause'
import { forgetLogin } from './request'

const ANSWER_WITHIN = 2000

type Farewell = () => Promise<void> | void

const farewells = new Set<Farewell>()

/**
 * What a page has to put in safety when the login ends under it: a form its draft, a synchronisation its step.
 * Answers a function that withdraws it.
 */
export function onLoginEnd(farewell: Farewell): () => void {
  farewells.add(farewell)
  return () => farewells.delete(farewell)
}

export function exposeLoginEnd() {
  shell.expose('loginEnds', async () => {
    await Promise.allSettled([...farewells].map(async (farewell) => farewell()))
  })
}

const LOGIN = 'login'

/** The login page closes every other web view when it stands. */
function openLogin() {
  if (shell.views.all().some(({ address }) => address.includes(`#/${LOGIN}`))) return
  const view = shell.views.create({ id: LOGIN, address: pageAddress(LOGIN) })
  view.on('close', NativeUtil.writeDictionary)
  NativeUtil.writeDictionary()
  view.show()
}

/** Forgets a login that the server has refused to renew, and leads back to the login page. */
export async function returnToLogin() {
  await forgetLogin()
  const pages = shell.views.all().filter(({ layer }) => !layer)
  await Promise.race([
    Promise.all(pages.map((page) => page.ask('loginEnds'))),
    pause(ANSWER_WITHIN),
  ])
  openLogin()
}
