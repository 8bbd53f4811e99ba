import { shell } from '@shell'
import { EventUtil } from './events'

const CONFIRM_WITHIN = 1000

let confirming = false

function leaveApplication() {
  if (confirming) return shell.quit()
  confirming = true
  shell.toast('再点击一次退出应用')
  setTimeout(() => { confirming = false }, CONFIRM_WITHIN)
}

/** Duplicates of the page go with it, but for those that hold somebody's input. */
function closePage() {
  const own = shell.views.current()
  const duplicates = shell.views.all()
    .filter((view) => view !== own && !view.layer && view.address === own.address && !view.hasInput)
  for (const view of duplicates) view.close('none')
  own.close()
}

export function installBackKey() {
  shell.on('backbutton', () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON))
  EventUtil.setDefaultHandler(EventUtil.ENUMS.BACK_BUTTON, () => {
    if (document.__pageType === 'notcanback') leaveApplication()
    else closePage()
  })
}

declare global {
  interface Document {
    /** Root pages set "notcanback": there the back key leaves the application instead of closing the page. */
    __pageType?: 'notcanback'
  }
}
