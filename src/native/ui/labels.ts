/** The field of an item that the user reads. */
export type LabelField<T> = keyof T & string

export const labels = <T extends object>(items: readonly T[], field: LabelField<T>) =>
  items.map((item) => String(item[field] ?? ''))
