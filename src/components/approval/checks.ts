import type { Check } from '@/components/form'
import { DOCUMENT_STATUS } from '@/services/workflow'
import { addUpTo } from '@/utils/decimals'
import { lacksFile } from './decisions'
import { type DocumentValues, isFilled } from './values'

/** Holds for a draft, too, which needs next to nothing. */
export const whenSubmitted = <Record extends object>(
  ...[holds, ...rest]: Check<DocumentValues<Record>>
): Check<DocumentValues<Record>> => [(values) => values.wanted === DOCUMENT_STATUS.DRAFT || holds(values), ...rest]

/** What a document needs before it is submitted. */
export const needsEntry = <Record extends object>(
  value: keyof Record & string,
  message: string,
  field: string = value,
) => whenSubmitted<Record>(({ record }) => isFilled(record[value]), message, field)

/** The same where the number 0 counts as none. */
export const needsValue = <Record extends object>(
  value: keyof Record & string,
  message: string,
  field: string = value,
) => whenSubmitted<Record>(({ record }) => Boolean(record[value]), message, field)

/** Where those who confirm it are asked for by role, none may be missing. */
export const needsRoles = (hasRoles: () => boolean) =>
  whenSubmitted<object>(
    ({ nodes }) => !hasRoles() || nodes.every(({ AccountID }) => AccountID),
    '请填写完整现场确认人员',
  )

/** Its author alone is no route. */
export const needsConfirmer = whenSubmitted<object>(({ nodes }) => nodes.length > 1, '至少添加一位现场确认人员')

export const needsFiles = (message = '请添加必填附件') =>
  whenSubmitted<object>(({ groups }) => !lacksFile(groups), message, 'groups')

/** Whatever is divided by tax categories must give the amount of the document. */
export const needsWholeTaxes = <Record extends object>(
  hasTaxes: () => boolean,
  amount: (record: Readonly<Record>) => string | number | null,
  ...rest: [message: string, field?: string]
) =>
  whenSubmitted<Record>(
    ({ record, taxLines }) =>
      !hasTaxes() ||
      addUpTo(
        amount(record),
        taxLines.map(({ AssessAmountTax }) => AssessAmountTax),
      ),
    ...rest,
  )
