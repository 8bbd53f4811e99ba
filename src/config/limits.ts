/** The most characters in a text field that sets no limit of its own. */
export const MAX_TEXT_LENGTH = 5000
/** The most characters in a number field that sets no limit of its own. */
export const MAX_NUMBER_LENGTH = 20
