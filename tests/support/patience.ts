/** ms after which what a test waits for will not come any more, however busy the machine is. */
export const PATIENCE = Number(process.env.PATIENCE ?? 240_000)
