/** A failure in words that are meant for the user. */
export class UserError extends Error {}
