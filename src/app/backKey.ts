import { shell } from '@shell'
import { EventUtil } from './events'

const CONFIRM_WITHIN = 1000

/** `EXIT_CONFIRM_NUMBER` is 1 while the next press of the back key leaves the application. */
const counter = window as unknown as { EXIT_CONFIRM_NUMBER: 0 | 1 }

function leaveApplication() {
  if (counter.EXIT_CONFIRM_NUMBER) return shell.quit()
  counter.EXIT_CONFIRM_NUMBER = 1
  shell.toast('再点击一次退出应用')
  setTimeout(() => {
    counter.EXIT_CONFIRM_NUMBER = 0
  }, CONFIRM_WITHIN)
}

/** Closes other open pages with the same address, except those in which the user has typed. */
function closeDuplicates() {
  const own = shell.views.current()
  const duplicates = shell.views
    .all()
    .filter((view) => view !== own && !view.layer && view.address === own.address && !view.hasInput)
  for (const view of duplicates) view.close('none')
}

let isPressed = false

/** Called when the user goes back, for example with the back key or the title bar's button. */
export function pressBack() {
  isPressed = true
  try {
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  } finally {
    isPressed = false
  }
}

/**
 * Whether the user caused the current `BACK_BUTTON` event. False when a page closes itself, for example after a choice.
 */
export const isBackEventFromUser = () => isPressed

export function installBackKey() {
  counter.EXIT_CONFIRM_NUMBER = 0
  shell.on('backbutton', pressBack)
  EventUtil.setDefaultHandler(EventUtil.ENUMS.BACK_BUTTON, (_event, { answered }: { answered?: boolean }) => {
    if (document.__pageType === 'notcanback') return leaveApplication()
    // Keeps duplicates after a choice: a second chooser with the same address may still wait for its own choice.
    if (!answered) closeDuplicates()
    shell.views.current().close()
  })
}

declare global {
  interface Document {
    /** Root pages set "notcanback": pressing back twice then leaves the application, instead of closing the page. */
    __pageType?: 'notcanback'
  }
}
