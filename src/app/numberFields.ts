type Field = HTMLInputElement | HTMLTextAreaElement

/** Turns "2。5" and "２．５" into "2.5": a number field would drop the Chinese characters. */
function replaceChineseDigits(event: Event) {
  const field = event.target as Field
  if (!/^[-－]?[\d０-９]*[.。．]?[\d０-９]*$/.test(field.value) || (event as InputEvent).isComposing) return
  const typed = field.value.normalize('NFKC').replace('。', '.')
  if (typed === field.value) return
  const end = field.selectionEnd
  field.value = typed
  field.setSelectionRange(end, end)
}

/** Selects a tapped 0, so that typing replaces it: the cursor may stand before it, and 12 would become 120. */
function selectZero({ target }: Event) {
  const field = target as Partial<Field>
  if (field.value === '0' && !field.readOnly) field.select?.()
}

/** Prevents wrong numbers in all fields. Fields for numbers are those with an `inputmode`, even if it is "text". */
export function correctNumberTyping() {
  document.addEventListener('click', selectZero, true)
  document.addEventListener(
    'input',
    (event) => {
      if ((event.target as Field).matches('[inputmode]')) replaceChineseDigits(event)
    },
    true,
  )
}
