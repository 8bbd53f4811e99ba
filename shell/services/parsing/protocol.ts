/** JSON to be parsed, or a long answer whose bytes the page wants. */
export type Given = Uint8Array | Blob

/** What became of it; they are answered in their order. Whoever reads it again hears why it failed. */
export type Answer = { value: unknown } | { failed: true }
