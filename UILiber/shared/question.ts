import { type Json, shell } from '@shell'

const LEAVING = 300
const UNTOUCHED = 600_000
const DISMISSED = -1

/** Runs the work when the user hasn't touched the page for this time, in ms. Returns a function that cancels it. */
function whenUntouched(time: number, work: () => void) {
  let timer = setTimeout(work, time)
  const restart = () => {
    clearTimeout(timer)
    timer = setTimeout(work, time)
  }
  const touches = ['pointerdown', 'keydown', 'input']
  for (const touch of touches) window.addEventListener(touch, restart, { capture: true })
  return () => {
    for (const touch of touches) window.removeEventListener(touch, restart, { capture: true })
    clearTimeout(timer)
  }
}

export function whenViewShown(arrive: () => void) {
  const view = shell.views.current()
  if (view.visible) arrive()
  else view.on('show', arrive)
}

/** Calls `leave` on the phone's back key and on a keyboard's Escape key. */
export function onBackKey(leave: () => void) {
  shell.on('backbutton', leave)
  window.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') leave()
  })
}

function leave() {
  document.body.classList.add('leaving')
  setTimeout(() => shell.views.current().close('none'), LEAVING)
}

/** Lets other pages close this dialog, or answer it with -1. The functions for this are also set on `window`. */
export function handleShellEvents(answer: (value: Json) => void) {
  const handlers = {
    __shellEventHandler(type: string) {
      if (type === 'DICTIONARY_REMOVE') answer(DISMISSED)
    },
    __close_view_handler__: leave,
  }
  Object.assign(window, handlers)
  for (const [name, handler] of Object.entries(handlers)) shell.expose(name, handler)
}

/**
 * Shows the dialog, with the focus on the given element. Returns a function that sends an answer to the page that
 * opened the dialog, once, and closes the dialog. The back key calls `cancel`, or answers -1.
 */
export function showQuestionDialog(focused: HTMLElement, cancel?: () => void) {
  const view = shell.views.current()
  let answered = false

  function tell(value: Json) {
    if (answered) return
    answered = true
    stopWaiting()
    view.opener?.call('EventUtil.trigger', String(view.extras.callbackHandlerKey), value)
  }
  function answer(value: Json) {
    tell(value)
    leave()
  }

  const stopWaiting = whenUntouched(UNTOUCHED, () => {
    // Keeps the dialog open if the user has typed something: he may have put the phone away while typing.
    if (view.hasInput) return
    tell(DISMISSED)
    view.close('none')
  })
  onBackKey(cancel ?? (() => answer(DISMISSED)))
  whenViewShown(() => {
    document.body.classList.add('open')
    focused.focus({ preventScroll: true })
  })
  return answer
}
