/** In ms: the phone takes the focus away when the finger goes down, and tells of the tap when it goes up. */
const TAP = 500

/** For pages on which a tap that only ends the typing sends nothing yet. Bind `noteEnd` to "focusout". */
export function useTypingEnd() {
  let typedUntil = -TAP
  return {
    noteEnd({ target, timeStamp }: FocusEvent) {
      if (target instanceof HTMLTextAreaElement) typedUntil = timeStamp
    },
    hasJustEnded: () => performance.now() - typedUntil < TAP,
  }
}
