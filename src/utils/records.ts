/** A deep copy through JSON text: functions and undefined members are lost, dates become texts. */
export function objectCopy<T>(value: T): T {
  return value === undefined ? value : (JSON.parse(JSON.stringify(value)) as T)
}

export const objectKeyToArray = (record?: object | null): string[] => Object.keys(record ?? {})

export const objectToArray = <T>(record?: Record<string, T> | null): T[] | undefined =>
  record ? Object.values(record) : undefined
