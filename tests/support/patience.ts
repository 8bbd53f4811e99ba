/** How long a browser test waits for anything before it fails, in ms: enough for a busy machine. */
export const MAX_WAIT = Number(process.env.PATIENCE ?? 240_000)
