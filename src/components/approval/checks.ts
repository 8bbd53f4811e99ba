import type { FormCheck } from '@/components/form'
import { APPROVAL_DOCUMENT_STATUS } from '@/services/workflow'
import { isExactSum } from '@/utils/decimals'
import { lacksRequiredAttachment } from './decisions'
import { type DocumentValues, isValueFilled } from './values'

/** Runs the check only when the document is submitted: a draft may be incomplete. */
export const checkOnlyWhenSubmitted = <Record extends object>(
  ...[holds, ...rest]: FormCheck<DocumentValues<Record>>
): FormCheck<DocumentValues<Record>> => [
  (values) => values.requestedStatus === APPROVAL_DOCUMENT_STATUS.DRAFT || holds(values),
  ...rest,
]

/** The field must be filled in before the document is submitted. The number 0 counts as filled in. */
export const createFilledFieldCheck = <Record extends object>(
  value: keyof Record & string,
  message: string,
  field: string = value,
) => checkOnlyWhenSubmitted<Record>(({ record }) => isValueFilled(record[value]), message, field)

/** The field must be filled in before the document is submitted. The number 0 counts as empty. */
export const createNonZeroFieldCheck = <Record extends object>(
  value: keyof Record & string,
  message: string,
  field: string = value,
) => checkOnlyWhenSubmitted<Record>(({ record }) => Boolean(record[value]), message, field)

/** If the approvers are asked for by role, each role needs a person. */
export const createPersonForEachRoleCheck = (hasRoles: () => boolean) =>
  checkOnlyWhenSubmitted<object>(
    ({ nodes }) => !hasRoles() || nodes.every(({ AccountID }) => AccountID),
    '请填写完整现场确认人员',
  )

/** The document needs an approver besides its author, the first person in `nodes`. */
export const approverCheck = checkOnlyWhenSubmitted<object>(({ nodes }) => nodes.length > 1, '至少添加一位现场确认人员')

export const createRequiredAttachmentsCheck = (message = '请添加必填附件') =>
  checkOnlyWhenSubmitted<object>(({ groups }) => !lacksRequiredAttachment(groups), message, 'groups')

/** If `hasTaxes` returns true, the amounts of the tax lines must add up to the document's amount. */
export const createMatchingTaxTotalCheck = <Record extends object>(
  hasTaxes: () => boolean,
  amount: (record: Readonly<Record>) => string | number | null,
  ...rest: [message: string, field?: string]
) =>
  checkOnlyWhenSubmitted<Record>(
    ({ record, taxLines }) =>
      !hasTaxes() ||
      isExactSum(
        amount(record),
        taxLines.map(({ AssessAmountTax }) => AssessAmountTax),
      ),
    ...rest,
  )
