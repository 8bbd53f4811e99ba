import type { PagedResult } from '@/app/request'
import { action, EMPTY, type Page, type PageAnswer, paged } from '@/app/request/actions'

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

/** A change of a contract. */
export interface ContractChange {
  EngineeringContactID: string
  ChangeName: string
}

export interface PilingDeclaration {
  PilingApplyID: string
  PilingApplyNo: string
}

export interface ContractWish {
  ProjectID: string
  contractName: string | null
  /** Only contracts with pile drawings. */
  HavePilingImg?: boolean
}

/** The contracts of a project that are open to an organisation of the type that `Callback` names. */
export const CommonIncContractGetPageByOrgType = paged<ContractWish, IncContract>('CommonIncContractGetPageByOrgType')

const getChanges = action<{ IncContractID: string; ChangeName: string | null }, PageAnswer<ContractChange> | null>(
  'GetOutputPaymentEngineeringContactPage',
)

/** The changes that an output-value payment can name; the server may answer nothing at all. */
export async function GetOutputPaymentEngineeringContactPage(
  wish: Parameters<typeof getChanges>[0],
  page: Page,
): Promise<PagedResult<ContractChange> | null> {
  const answer = await getChanges(wish, page)
  return answer && { ...answer, Items: answer.Items ?? [] }
}

const getDeclarations = paged<{ IncContractID: string; PilingApplyNo: string | null }, PilingDeclaration>(
  'GetOutputPaymentPilingApplyPage',
)

/** The piling declarations that an output-value payment can name. Where there is none, the server says so. */
export async function GetOutputPaymentPilingApplyPage(
  ...asked: Parameters<typeof getDeclarations>
): Promise<PagedResult<PilingDeclaration>> {
  const answer = await getDeclarations(...asked)
  if (answer === EMPTY) throw new Error('The server has sent no declarations')
  return answer
}
