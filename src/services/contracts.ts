import { type PagedResult, post } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'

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

interface Page {
  PageNumber: number
  PageSize: number
}

const EMPTY = { Items: [], CurrentPage: 1, TotalPages: 1, TotalItems: 0 }

async function pageOf<T>(
  key: EndpointKey, fields: Page & { PostContent: object; Callback?: unknown }, without?: PagedResult<T>,
): Promise<PagedResult<T>> {
  const page = (await post<PagedResult<T> | null>(key, fields)).PostContent ?? without
  if (!page) throw new Error(`${key} answered no list`)
  return page
}

export interface ContractWish {
  ProjectID: string
  contractName: string | null
  /** Only contracts with pile drawings. */
  HavePilingImg?: boolean
}

/** The contracts of a project that are open to an organisation of that type. */
export const CommonIncContractGetPageByOrgType = (PostContent: ContractWish, Callback: number, page: Page) =>
  pageOf<IncContract>('CommonIncContractGetPageByOrgType', { ...page, Callback, PostContent })

/** The changes that an output-value payment can name; the server answers nothing at all where there are none. */
export const GetOutputPaymentEngineeringContactPage =
  (PostContent: { IncContractID: string; ChangeName: string | null }, page: Page) =>
    pageOf<ContractChange>('GetOutputPaymentEngineeringContactPage', { ...page, PostContent }, EMPTY)

/** The piling declarations that an output-value payment can name. */
export const GetOutputPaymentPilingApplyPage =
  (PostContent: { IncContractID: string; PilingApplyNo: string | null }, page: Page) =>
    pageOf<PilingDeclaration>('GetOutputPaymentPilingApplyPage', { ...page, PostContent })
