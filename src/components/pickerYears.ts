/**
 * Returns the range of a date picker: from ten years ago to ten years ahead. By default the UI library counts from the
 * year in which the page was loaded, but the phone may have corrected a wrong date since.
 */
export function datePickerRange(): { minDate: Date; maxDate: Date } {
  const year = new Date().getFullYear()
  return { minDate: new Date(year - 10, 0, 1), maxDate: new Date(year + 10, 11, 31) }
}
