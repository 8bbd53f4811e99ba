import { signedInUser } from '@/app/permissions'
import type { Newest } from '@/components/form/newest'
import type { IdOf } from '@/utils/threeWay'
import { sentImages } from './bodies'
import type { DocumentValues } from './values'

/** How the form of a stored document finds it as it is by now. */
export type NewestDocument<Record extends object> = Pick<
  Newest<DocumentValues<Record>>,
  'read' | 'sendPhotos' | 'idOf' | 'beside'
> & {
  /** What the server keeps of the record, where its form holds more. */
  kept?: (record: Record) => unknown
}

const contentOf = ({ TaxCategoryName, TaxRate, Content, UnitName }: { [field: string]: unknown }) =>
  TaxCategoryName === undefined ? [Content, UnitName] : [TaxCategoryName, TaxRate]

/** Its author may have corrected the document on another phone: nobody else can. */
export function newestDocument<Record extends object>(
  { read, sendPhotos, idOf, kept, beside }: NewestDocument<Record>,
  isUncertain: () => boolean,
) {
  /** Lines that it had when the form was opened. */
  const known = new Set<unknown>()
  const lineID: IdOf = ({ TaxDetailID, EngineeringCompleteItemID }) => TaxDetailID ?? EngineeringCompleteItemID

  const newest: Newest<DocumentValues<Record>> = {
    async read() {
      const document = { ...(await read()) }
      // Submitted elsewhere, it keeps its route. What this form may have submitted itself goes up again as it was.
      if (isUncertain()) delete document.isEdit
      return document
    },
    sendPhotos: sendPhotos ?? (({ photos, stored }) => sentImages(photos, stored.images)),
    idOf(entry) {
      if ('TaxCategoryName' in entry || 'UnitPrice' in entry) {
        // A new line has no id before it has arrived: it goes by what it says.
        return known.has(lineID(entry)) ? lineID(entry) : contentOf(entry).join('\n')
      }
      return idOf?.(entry) ?? entry.ParameterExtID ?? entry.AccountID
    },
    beside,
    kept: ({ nodes = [], record, ...document }) => ({
      ...document,
      record: record && kept ? kept(record) : record,
      nodes: nodes.map(({ AccountID, ParameterExtID }) => ({ AccountID, ParameterExtID })),
    }),
    changed: ({ record }) => ({
      name: signedInUser()?.UserName,
      time: (record as { UpdateTime?: string } | undefined)?.UpdateTime,
    }),
  }
  return {
    newest,
    open<Document extends Partial<DocumentValues<Record>>>(document: Document): Document {
      const { bill = [] } = (document.record ?? {}) as { bill?: object[] }
      for (const line of [...(document.taxLines ?? []), ...bill]) known.add(lineID({ ...line }))
      known.delete(undefined)
      return document
    },
  }
}
