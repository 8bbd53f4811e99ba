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
function closeDuplicates() {
  const own = shell.views.current()
  const duplicates = shell.views.all()
    .filter((view) => view !== own && !view.layer && view.address === own.address && !view.hasInput)
  for (const view of duplicates) view.close('none')
}

export function installBackKey() {
  shell.on('backbutton', () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON))
  EventUtil.setDefaultHandler(EventUtil.ENUMS.BACK_BUTTON, (_event, { answered }: { answered?: boolean }) => {
    if (document.__pageType === 'notcanback') return leaveApplication()
    // Of two that ask the same, the other one still waits for its answer.
    if (!answered) closeDuplicates()
    shell.views.current().close()
  })
}

declare global {
  interface Document {
    /** Root pages set "notcanback": there the back key leaves the application instead of closing the page. */
    __pageType?: 'notcanback'
  }
}
