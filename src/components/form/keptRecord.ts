import type { LocalRecords } from '@/sync/localRecords'

/**
 * Draft options for a form whose drafts are local records. Read an existing draft with `open`: it can then be restored
 * if the user discards his changes.
 */
export function createLocalRecordDraftOptions<Values, Row extends object>(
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
      onNoResponse(values: Values) {
        // Keeps the old `missionStatus`: a record that waited to be sent still waits after `undo`.
        if (before)
          before = { ...rowOf(values), ...('missionStatus' in before && { missionStatus: before.missionStatus }) }
      },
    },
  }
}
