import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { pageAddress } from '@/native/addresses'
import { pause } from '@/utils/pause'
import { forgetLogin } from './request'

const ANSWER_WITHIN = 2000

type LoginEndHandler = () => Promise<void> | void

const handlers = new Set<LoginEndHandler>()

/**
 * Calls `handler` when the login has ended, before the login page closes the open pages: a form can save its draft.
 * Returns a function that removes the handler.
 */
export function onLoginEnd(handler: LoginEndHandler): () => void {
  handlers.add(handler)
  return () => handlers.delete(handler)
}

export function exposeLoginEndHandlers() {
  shell.expose('loginEnds', async () => {
    await Promise.allSettled([...handlers].map(async (handler) => handler()))
  })
  shell.expose('leaveForLogin', leaveForLogin)
}

const LOGIN = 'login'

/** Opens the login page, unless it is open. Once loaded, it closes the pages of the earlier login. */
function openLogin() {
  if (shell.views.all().some(({ address }) => address.includes(`#/${LOGIN}`))) return
  const view = shell.views.create({ id: LOGIN, address: pageAddress(LOGIN) })
  view.on('close', NativeUtil.writeViewDictionary)
  NativeUtil.writeViewDictionary()
  view.show()
}

async function leaveForLogin() {
  const pages = shell.views.all().filter(({ layer }) => !layer)
  await Promise.race([Promise.all(pages.map((page) => page.callForResult('loginEnds'))), pause(ANSWER_WITHIN)])
  openLogin()
}

/** Removes the stored login, gives the open pages up to two seconds to save their work, and opens the login page. */
export async function returnToLogin() {
  await forgetLogin()
  // The tab frame waits for the other pages to save their work: the user may close this page meanwhile.
  const frame = shell.views.find('footerNav')
  await (frame ? frame.callForResult('leaveForLogin') : leaveForLogin())
}
