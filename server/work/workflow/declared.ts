import { randomUUID } from 'node:crypto'
import { APPROVAL_DOCUMENT_STATUS, type TaxLine } from '../../../src/services/workflow/records'
import { createPagedResult, parseTime, throwRefusal, type SignedCall, timeWithSlashes } from '../../action'
import { omitFields } from '../../company/lists'
import { projects } from '../../company/records'
import type { TableDefinition, Viewer } from '../../store/table'
import { incContracts } from '../contracts'
import { approvalFlows, isApprovalOverdue } from './flows'
import type { DocumentRow } from './kinds'

/** Common fields of documents in which a firm declares amounts for one of its contracts. */
export interface DeclaredRow extends DocumentRow {
  IncContractID: string | null
  ContractName: string | null
  DeclareTime: string | null
  CreateTime: string
  taxLines: TaxLine[]
}

export interface DeclaredFilter {
  ProID?: string
  DeclareTimeStart?: string
  DeclareTimeEnd?: string
  Status?: string
  Deadline?: unknown
  WorkDayEnum?: unknown
}

const { DRAFT } = APPROVAL_DOCUMENT_STATUS

/** Users who may see the contract see the document; while no contract is chosen, only its author does. */
export const canSeeDeclaredDocument = (
  { IncContractID, CreaterID }: Pick<DeclaredRow, 'IncContractID' | 'CreaterID'>,
  { accountID, sees }: Viewer,
) => (IncContractID ? sees(incContracts, IncContractID) : CreaterID === accountID)

/** Converts the given fields from typed text to numbers; empty ones become null. */
export const parseAmounts = <Row extends object>(row: Row, ...fields: (keyof Row)[]) =>
  Object.fromEntries(fields.map((field) => [field, readAmount(row[field])])) as Partial<Row>

const readAmount = (value: unknown) => (value === null || value === undefined || value === '' ? null : Number(value))

type Sent = Partial<Pick<DeclaredRow, 'IncContractID' | 'Status'>> & { ProID?: string | null }

/**
 * Checks the project and the contract, and returns the fields that the server sets. A stored document keeps its status,
 * author and creation time.
 */
export function checkDeclaredFields(
  { store, asker }: SignedCall,
  document: Sent,
  taxLines: readonly TaxLine[] | null,
  storedDocument: Readonly<DeclaredRow> | null,
) {
  const { ProID } = store.whole.table(projects).get(document.ProID ?? '') ?? throwRefusal('项目不存在')
  if (!document.IncContractID && Number(document.Status) !== DRAFT) throwRefusal('请选择合同')
  if (document.IncContractID && store.table(incContracts).get(document.IncContractID)?.ProID !== ProID)
    throwRefusal('合同不属于当前项目')
  return {
    ProID,
    Status: storedDocument?.Status ?? DRAFT,
    CreaterID: storedDocument?.CreaterID ?? asker.account.ID,
    CreateTime: storedDocument?.CreateTime ?? timeWithSlashes(),
    taxLines: (taxLines ?? [])
      .filter(({ IsDeleted }) => !IsDeleted)
      .map((line) => ({ ...line, TaxDetailID: line.TaxDetailID ?? randomUUID() })),
  }
}

/** One page of the project's documents that match the filter, newest first. A draft is listed for its author only. */
export function listDeclaredDocuments<Row extends DeclaredRow>(
  { content, page, store, asker }: SignedCall<DeclaredFilter>,
  table: TableDefinition<Row>,
  matches: (row: Readonly<Row>) => unknown,
) {
  const { ProID, DeclareTimeStart, DeclareTimeEnd, Status, Deadline, WorkDayEnum } = content
  const running = new Map(
    store
      .table(approvalFlows)
      .all()
      .map((flow) => [flow.BusinessTableID, flow]),
  )
  const [from, to] = [parseTime(DeclareTimeStart) ?? 0, parseTime(DeclareTimeEnd) ?? Infinity]
  const isWithin = (time: number) => time >= from && time <= to
  const documents = store
    .table(table)
    .all()
    .filter(
      (each) =>
        each.ProID === ProID &&
        (each.Status !== DRAFT || each.CreaterID === asker.account.ID) &&
        (!Status || each.Status === Number(Status)) &&
        isWithin(parseTime(each.DeclareTime) ?? 0) &&
        matches(each),
    )
    .sort((one, other) => (one.CreateTime < other.CreateTime ? 1 : -1))
  const { Items, ...rest } = createPagedResult(documents, page)
  return {
    ...rest,
    Items: Items.map((each) => {
      const flow = running.get(String(each[table.key]))
      return {
        ...omitFields(each, 'taxLines'),
        IsOver: Boolean(flow && isApprovalOverdue(flow, { Deadline, WorkDayEnum })),
      }
    }),
  }
}
