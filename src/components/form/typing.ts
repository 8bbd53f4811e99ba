import { shell } from '@shell'

/** In ms: the phone takes the focus away when the finger goes down, and tells of the tap when it goes up. */
const TAP = 500

/** For pages on which a tap that only ends the typing sends nothing yet; the next one does. Bind `noteEnd` to "focusout". */
export function useTypingEnd() {
  let typedUntil = -TAP
  return {
    noteEnd({ target, timeStamp }: FocusEvent) {
      if (target instanceof HTMLTextAreaElement) typedUntil = timeStamp
    },
    hasJustEnded() {
      const typed = document.activeElement
      const goesOn = document.hasFocus() && typed instanceof HTMLTextAreaElement
      // Some phones leave the focus where it is when a button is tapped.
      if (goesOn) typed.blur()
      const hasEnded = goesOn || performance.now() - typedUntil < TAP
      typedUntil = -TAP
      return hasEnded
    },
  }
}

/** The keyboard's own key ends the typing of a number. It doesn't send the form, as it would by itself. */
export function endTyping(event: KeyboardEvent) {
  if (!(event.target instanceof HTMLInputElement)) return
  event.preventDefault()
  event.target.blur()
}

/** For a number that may lie below 0: the keys for decimals have no minus on iPhones. */
export const signedKeys = () => (shell.device.os.name === 'iOS' ? 'text' : 'decimal')

/**
 * On the keys for text a Chinese full stop lies beside the digits. A field for numbers would drop it, and "2。5" be 25.
 * Bind it to "input.capture".
 */
export function readStop(event: Event) {
  const field = event.target as HTMLInputElement | HTMLTextAreaElement
  if (!/^-?\d*。\d*$/.test(field.value) || (event as InputEvent).isComposing) return
  const end = field.selectionEnd
  field.value = field.value.replace('。', '.')
  field.setSelectionRange(end, end)
}

/**
 * Contacts and messages write "+86 138-0013-8000". A field that holds no more than the digits would cut off the last of them.
 * Bind it to "input.capture".
 */
export function readCopied({ target }: Event) {
  const field = target as HTMLInputElement
  const number = field.value
    .normalize('NFKC')
    .replace(/[\s\p{Cf}()+-]/gu, '')
    .replace(/^(?:00)?86(?=1\d{10}$)/, '')
  if (number !== field.value) field.value = number
}
