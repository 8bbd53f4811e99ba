import { type Json, shell } from '@shell'

const LEAVING = 300
const UNTOUCHED = 600_000
const DISMISSED = -1

/** The work runs once nobody has touched the page for the time; the function that comes back calls it off. */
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

export function whenShown(arrive: () => void) {
  const view = shell.views.current()
  if (view.visible) arrive()
  else view.on('show', arrive)
}

/** The back key of the phone, and that of a keyboard. */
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

/** What the shell calls in some of the questions, as it would any function on `window`. */
export function takeShellEvents(answer: (value: Json) => void) {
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
 * Shows the filled page, with the focus on the named element. The function that comes back gives the opener its
 * answer, once, and leaves.
 */
export function startQuestion(focused: HTMLElement, cancel?: () => void) {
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
    // Whoever has put his phone away in the middle of an entry goes on with it.
    if (view.hasInput) return
    tell(DISMISSED)
    view.close('none')
  })
  onBackKey(cancel ?? (() => answer(DISMISSED)))
  whenShown(() => {
    document.body.classList.add('open')
    focused.focus({ preventScroll: true })
  })
  return answer
}
