/** How long a browser test waits for anything before it fails, in ms: enough for a busy machine. */
export const PATIENCE = Number(process.env.PATIENCE ?? 240_000)
