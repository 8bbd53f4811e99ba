import { logFailure } from '@/app/failureLog'
import { serverAction } from '@/app/request/actions'
import type { Parameter } from '@/services/baseData'
import type { IncContract } from '@/services/contracts'
import { ParameterSettingsExtList } from '@/services/dictionaries'
import { settingsAction } from '@/services/lastAnswers'
import { normalizeServerValues } from '@/utils/oneForm'
import { documentAction } from './documentAction'
import type { CommonInfos, TaxCategory } from './records'

export * from './records'
export { approvalStateForUser, type ApprovalState, type EarlierApprovalNode } from './turn'

/** Ids of the server's settings for documents under approval. */
export const APPROVAL_SETTING_IDS = {
  ATTACHMENTS: '1004d7ea-d727-4155-9c13-59fd5348f3fb',
  /** The roles of the people who confirm a document on site. */
  ROLES: '1b8bc9cc-9176-4ee5-b3d1-fde1c96ff692',
  /** Whether a document divides its sum by tax categories. */
  TAX_LINES: '8206548e-f43e-4ffc-a792-f382f2de3ec8',
  /** Explanations that the forms show. */
  RULES: '1b8b66bc-146d-4aaa-9d4b-c377b4ce5ade',
  DEADLINE: 'bfdf975b-9529-4f2e-9e1b-7aa3ee415802',
  WORK_DAYS: 'ea3d7858-bd6c-4598-822c-11e23d51b68e',
} as const

/** Parses a text that holds JSON; returns any other value unchanged. */
function parameterValue(value: unknown): unknown {
  if (typeof value !== 'string' || !value) return value
  try {
    return normalizeServerValues(JSON.parse(value) as unknown)
  } catch {
    return value
  }
}

const rowsOf = settingsAction<{ ParameterID: string }, Parameter>('GetParameter')

/** Reads a setting of the server. Returns an empty list if the setting is missing. */
export async function GetParameter<Value = unknown>(wish: { ParameterID: string }): Promise<Value> {
  const [row] = await rowsOf(wish)
  return (row ? parameterValue(row.Value) : []) as Value
}

/** Reads a setting of the server. Returns undefined if the setting is missing. */
export async function readOptionalParameter(wish: { ParameterID: string }): Promise<unknown> {
  const [row] = await rowsOf(wish)
  return row && parameterValue(row.Value)
}

/** Reads a setting that holds a list. Returns an empty list if the setting is missing or holds none. */
export async function getListParameter<Entry = ParameterChoice>(ParameterID: string): Promise<Entry[]> {
  const list = await GetParameter({ ParameterID })
  return Array.isArray(list) ? (list as Entry[]) : []
}

/** Reads the explanations that forms show. */
export const readApprovalFormExplanations = () => getListParameter<string>(APPROVAL_SETTING_IDS.RULES)

/**
 * Like `readApprovalFormExplanations`, but returns an empty list after a failure, so that the form can still be used.
 */
export const readApprovalFormExplanationsOrNone = () =>
  readApprovalFormExplanations().catch((error: unknown) => {
    logFailure(error)
    return []
  })

export interface ApprovalTimeLimit {
  Deadline?: unknown
  WorkDayEnum?: unknown
}

/**
 * Creates a function that reads how long a turn may last. The server marks documents in a list as late only if the
 * request contains this limit. Reads the limit once, and again only after a failure. With `readOptionalParameter` as
 * `read`, the limit lacks the fields of missing settings.
 */
export function createApprovalTimeLimitReader(
  read: (wish: { ParameterID: string }) => Promise<unknown> = GetParameter,
): () => Promise<ApprovalTimeLimit> {
  let limit: Promise<ApprovalTimeLimit> | undefined

  async function ask(): Promise<ApprovalTimeLimit> {
    try {
      const Deadline = await read({ ParameterID: APPROVAL_SETTING_IDS.DEADLINE })
      return { Deadline, WorkDayEnum: await read({ ParameterID: APPROVAL_SETTING_IDS.WORK_DAYS }) }
    } catch (error) {
      limit = undefined
      throw error
    }
  }
  return () => (limit ??= ask())
}

/** An entry of a list in a setting, for the user to choose. */
export interface ParameterChoice {
  id: string | number
  name: string
  children?: ParameterChoice[]
}

export const WorkFlowGetCommonInfos = documentAction<string, CommonInfos>('WorkFlowGetCommonInfos')

/** The categories of files that can be attached to a kind of document. */
export const readAttachmentCategories = (ItemName: string) =>
  ParameterSettingsExtList({ ItemName, ParameterID: APPROVAL_SETTING_IDS.ATTACHMENTS, OrderBy: 'Number asc' })

export interface ApprovalDecision {
  FlowID: string
  Status: string
  Desciption: string | null
  /** The step of the approval route to which a rejected document goes back. `AccountName` is its person. */
  NodeID?: string
  AccountName?: string
}

export const UpdateWorkFlowWorkFlow = serverAction<ApprovalDecision>('UpdateWorkFlowWorkFlow')

type TaxWish = { BusinessTableID: string } | { BusinessTableIDList: string[] }

/** The tax categories of a contract, or of several. */
export const TaxDetailList = async (wish: TaxWish) =>
  (await serverAction<TaxWish, TaxCategory[] | null>('TaxDetailList')(wish)) ?? []

export interface TaxedContract extends IncContract {
  TaxDetailList: TaxCategory[]
  /** True if the contract tree marks the contract with a red asterisk. */
  IsFocus?: boolean
}

interface ContractFilter {
  ProjectID: string
  ContractName?: string
  ChangeName?: string
}

const contractRows = serverAction<ContractFilter, { IncContract: IncContract; TaxDetailList: TaxCategory[] }[] | null>(
  'GetListByOrgType',
)

/** The contracts of a project, each with its tax categories. */
export const GetListByOrgType = async (filter: ContractFilter): Promise<TaxedContract[]> =>
  ((await contractRows(filter)) ?? []).map(({ IncContract, TaxDetailList: lines }) => ({
    ...IncContract,
    TaxDetailList: lines,
  }))
