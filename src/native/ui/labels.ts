/** The field of an item whose text is shown to the user. */
export type LabelField<T> = keyof T & string

export const itemLabels = <T extends object>(items: readonly T[], field: LabelField<T>) =>
  items.map((item) => String(item[field] ?? ''))
