/** The most characters in a text field. The longest report from a site has a tenth of them. */
export const MAX_TEXT_LENGTH = 5000
/** The most characters in a number field. No amount and no measured value has more. */
export const MAX_NUMBER_LENGTH = 20
