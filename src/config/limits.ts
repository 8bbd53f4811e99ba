/** Of what somebody types or says in one field. The longest report from a site has a tenth of it. */
export const LONGEST_TEXT = 5000
/** No sum and no measure has more digits. */
export const LONGEST_NUMBER = 20
