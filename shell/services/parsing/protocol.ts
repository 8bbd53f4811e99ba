/** What became of a text; they are answered in their order. */
export type Parsed = { value: unknown } | { error: string }
