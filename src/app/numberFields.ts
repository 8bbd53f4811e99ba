type Field = HTMLInputElement | HTMLTextAreaElement

/**
 * Turns "2。5" and "２．５" into "2.5": a number field would drop the Chinese characters. `correctNumberTyping` calls this
 * for all fields that ask for a numeric keyboard; bind it to "input.capture" of number fields with a text keyboard.
 */
export function fixTypedNumber(event: Event) {
  const field = event.target as Field
  if (!/^[-－]?[\d０-９]*[.。．]?[\d０-９]*$/.test(field.value) || (event as InputEvent).isComposing) return
  const typed = field.value.normalize('NFKC').replace('。', '.')
  if (typed === field.value) return
  const end = field.selectionEnd
  field.value = typed
  field.setSelectionRange(end, end)
}

/**
 * Selects a tapped 0, so that typing replaces it: the cursor may stand before it, and 12 would become 120. Corrects
 * Chinese digits.
 */
export function correctNumberTyping() {
  document.addEventListener(
    'input',
    (event) => {
      if (/^(decimal|numeric)$/.test((event.target as Field).inputMode)) fixTypedNumber(event)
    },
    true,
  )
  document.addEventListener(
    'click',
    ({ target }) => {
      const field = target as Partial<Field>
      if (field.value === '0' && !field.readOnly) field.select?.()
    },
    true,
  )
}
