import { shell } from '@shell'
import { EventUtil } from './events'

const CONFIRM_WITHIN = 1000

/** 1 while the next press leaves the application. */
const counter = window as unknown as { EXIT_CONFIRM_NUMBER: 0 | 1 }

function leaveApplication() {
  if (counter.EXIT_CONFIRM_NUMBER) return shell.quit()
  counter.EXIT_CONFIRM_NUMBER = 1
  shell.toast('再点击一次退出应用')
  setTimeout(() => {
    counter.EXIT_CONFIRM_NUMBER = 0
  }, CONFIRM_WITHIN)
}

/** Duplicates of the page go with it, but for those that hold somebody's input. */
function closeDuplicates() {
  const own = shell.views.current()
  const duplicates = shell.views
    .all()
    .filter((view) => view !== own && !view.layer && view.address === own.address && !view.hasInput)
  for (const view of duplicates) view.close('none')
}

let isPressed = false

/** The user wants to go back: with the key, a swipe or the title bar's button. */
export function pressBack() {
  isPressed = true
  try {
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  } finally {
    isPressed = false
  }
}

/** False while a page leaves by itself, as after its answer: what lies open over it goes with it. */
export const isBackPressed = () => isPressed

export function installBackKey() {
  counter.EXIT_CONFIRM_NUMBER = 0
  shell.on('backbutton', pressBack)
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
