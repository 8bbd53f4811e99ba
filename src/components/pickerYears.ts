/**
 * Ten years on either side of this one. The kit would count from the year in which the page was loaded, and a phone whose
 * battery was empty may have put its date right since.
 */
export function pickerYears(): { minDate: Date; maxDate: Date } {
  const year = new Date().getFullYear()
  return { minDate: new Date(year - 10, 0, 1), maxDate: new Date(year + 10, 11, 31) }
}
