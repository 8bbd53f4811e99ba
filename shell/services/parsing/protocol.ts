/** JSON to be parsed, or a long answer whose bytes the page wants. */
export type Given = Uint8Array | Blob

/** What became of it; they are answered in their order. Whoever reads again what failed hears why. */
export type Answer = { value: unknown } | { failed: Given }
