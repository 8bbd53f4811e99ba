import type { PagedResult } from '@/app/request'
import {
  serverAction,
  EMPTY_LIST_PAGE,
  type PagingFields,
  type PagedListResponse,
  pagedAction,
} from '@/app/request/actions'

export interface IncContract {
  IncContractID: string
  ContractName: string
  PartyBID: string
  PartyBName: string
  IsPiling?: boolean
  SumPrice?: number
  NewOutputValue?: number
  LastCumulativeValue?: number
  LastCumulativeAmount?: number
  AfterPaymentAmount?: number
}

export interface ContractChange {
  EngineeringContactID: string
  ChangeName: string
}

export interface PilingDeclaration {
  PilingApplyID: string
  PilingApplyNo: string
}

export interface ContractListFilter {
  ProjectID: string
  contractName: string | null
  /** Returns only contracts with pile drawings. */
  HavePilingImg?: boolean
}

/** Loads the contracts of a project that a kind of organisation may see. The third argument is its `OrgType`. */
export const CommonIncContractGetPageByOrgType = pagedAction<ContractListFilter, IncContract>(
  'CommonIncContractGetPageByOrgType',
)

const getChanges = serverAction<
  { IncContractID: string; ChangeName: string | null },
  PagedListResponse<ContractChange> | null
>('GetOutputPaymentEngineeringContactPage')

/** Loads the contract changes to which an output-value payment can refer. Returns null if the server sends nothing. */
export async function GetOutputPaymentEngineeringContactPage(
  wish: Parameters<typeof getChanges>[0],
  page: PagingFields,
): Promise<PagedResult<ContractChange> | null> {
  const answer = await getChanges(wish, page)
  return answer && { ...answer, Items: answer.Items ?? [] }
}

const getDeclarations = pagedAction<{ IncContractID: string; PilingApplyNo: string | null }, PilingDeclaration>(
  'GetOutputPaymentPilingApplyPage',
)

/**
 * Loads the piling declarations to which an output-value payment can refer. Throws if the server sends nothing: for a
 * contract without declarations it sends an empty list.
 */
export async function GetOutputPaymentPilingApplyPage(
  ...asked: Parameters<typeof getDeclarations>
): Promise<PagedResult<PilingDeclaration>> {
  const answer = await getDeclarations(...asked)
  if (answer === EMPTY_LIST_PAGE) throw new Error('The server has sent no declarations')
  return answer
}
