import { shell } from '@shell'

/** In ms. A touch first takes the focus from a field; its tap event follows within this time. */
const TAP = 500

/**
 * Recognises a tap that only ends the typing in a text area, so that a page doesn't send at that tap. Bind `noteEnd` to
 * "focusout".
 */
export function useTypingEnd() {
  let typedUntil = -TAP
  return {
    noteEnd({ target, timeStamp }: FocusEvent) {
      if (target instanceof HTMLTextAreaElement) typedUntil = timeStamp
    },
    hasJustEnded() {
      const typed = document.activeElement
      const goesOn = document.hasFocus() && typed instanceof HTMLTextAreaElement
      // On some phones a text field keeps the focus when a button is tapped.
      if (goesOn) typed.blur()
      const hasEnded = goesOn || performance.now() - typedUntil < TAP
      typedUntil = -TAP
      return hasEnded
    },
  }
}

/** The keyboard's enter key closes the keyboard; by default it would send the form. */
export function closeKeyboardOnEnter(event: KeyboardEvent) {
  if (!(event.target instanceof HTMLInputElement)) return
  event.preventDefault()
  event.target.blur()
}

/** The `inputmode` for numbers that may be negative: on iPhones the decimal keyboard has no minus. */
export const inputModeForNegativeNumbers = () => (shell.device.os.name === 'iOS' ? 'text' : 'decimal')

/**
 * Reduces a pasted phone number such as "+86 138-0013-8000" to its 11 digits: otherwise a field for 11 characters would
 * cut off the last digits. Bind it to "input.capture".
 */
export function cleanPhoneNumber({ target }: Event) {
  const field = target as HTMLInputElement
  const number = field.value
    .normalize('NFKC')
    .replace(/[\s\p{Cf}()+-]/gu, '')
    .replace(/^(?:00)?86(?=1\d{10}$)/, '')
  if (number !== field.value) field.value = number
}
