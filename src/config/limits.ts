/** The most characters in a text field. The longest report from a site has a tenth of them. */
export const LONGEST_TEXT = 5000
/** The most characters in a number field. No amount and no measured value has more. */
export const LONGEST_NUMBER = 20
