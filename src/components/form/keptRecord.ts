import type { LocalRecords } from '@/sync/localRecords'

/** Keeps what is entered as a record of this phone: a draft from earlier stays as it was for whoever leaves without changes. */
export function keptRecord<Values, Row extends object>(
  records: Pick<LocalRecords<Row>, 'open' | 'save' | 'remove' | 'drop'>,
  rowOf: (values: Values) => Row,
) {
  let before: Row | undefined
  return {
    open: async (name: Row[keyof Row]): Promise<Row> => (before = await records.open(name)),
    draft: {
      save: (values: Values) => records.save(rowOf(values)),
      remove: (values: Values) => records.remove(rowOf(values)),
      undo: (values: Values) => (before ? records.save(before) : records.drop(rowOf(values))),
      unanswered(values: Values) {
        // One that waited for the server goes on waiting.
        if (before)
          before = { ...rowOf(values), ...('missionStatus' in before && { missionStatus: before.missionStatus }) }
      },
    },
  }
}
