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
  shell.expose('leaveForLogin', leaveForLogin)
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

async function leaveForLogin() {
  const pages = shell.views.all().filter(({ layer }) => !layer)
  await Promise.race([Promise.all(pages.map((page) => page.ask('loginEnds'))), pause(ANSWER_WITHIN)])
  openLogin()
}

/** Forgets a login that the server has refused to renew, and leads back to the login page. */
export async function returnToLogin() {
  await forgetLogin()
  // Somebody may go back before all pages have answered. The tab frame stays, so it waits for them.
  const frame = shell.views.find('footerNav')
  await (frame ? frame.ask('leaveForLogin') : leaveForLogin())
}
