/**
 * Returns the range of a date picker: ten years before and after this one. By default the UI library uses the year in
 * which the page was loaded, but the phone may have corrected a wrong date since.
 */
export function datePickerRange(): { minDate: Date; maxDate: Date } {
  const year = new Date().getFullYear()
  return { minDate: new Date(year - 10, 0, 1), maxDate: new Date(year + 10, 11, 31) }
}
