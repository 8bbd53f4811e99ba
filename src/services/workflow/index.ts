import { logFailure } from '@/app/failureLog'
import { action } from '@/app/request/actions'
import type { Parameter } from '@/services/baseData'
import type { IncContract } from '@/services/contracts'
import { ParameterSettingsExtList } from '@/services/dictionaries'
import { inOneForm } from '@/utils/oneForm'
import type { CommonInfos, TaxCategory } from './records'

export * from './records'
export { approvalState, type ApprovalState, type EarlierNode } from './turn'

/** Settings of the server on which documents under approval stand, by the ids under which it keeps them. */
export const SETTINGS = {
  ATTACHMENTS: '1004d7ea-d727-4155-9c13-59fd5348f3fb',
  /** Who confirms on site, by role. */
  ROLES: '1b8bc9cc-9176-4ee5-b3d1-fde1c96ff692',
  /** Whether the sum of a document is divided by tax categories. */
  TAX_LINES: '8206548e-f43e-4ffc-a792-f382f2de3ec8',
  /** Texts that the forms show. */
  RULES: '1b8b66bc-146d-4aaa-9d4b-c377b4ce5ade',
  DEADLINE: 'bfdf975b-9529-4f2e-9e1b-7aa3ee415802',
  WORK_DAYS: 'ea3d7858-bd6c-4598-822c-11e23d51b68e',
} as const

/** Text that holds JSON is read; any other value stays as it is. */
function parameterValue(value: unknown): unknown {
  if (typeof value !== 'string' || !value) return value
  try {
    return inOneForm(JSON.parse(value) as unknown)
  } catch {
    return value
  }
}

const rowsOf = action<{ ParameterID: string }, Parameter[] | null>('GetParameter')

/** What a setting of the server holds; an empty list where it isn't set. */
export async function GetParameter<Value = unknown>(wish: { ParameterID: string }): Promise<Value> {
  const [row] = (await rowsOf(wish)) ?? []
  return (row ? parameterValue(row.Value) : []) as Value
}

/** The same for a setting without which its reader can't go on. */
export async function neededParameter<Value = unknown>(wish: { ParameterID: string }): Promise<Value> {
  const [row] = (await rowsOf(wish)) ?? []
  if (!row) throw new Error(`The setting ${wish.ParameterID} is missing`)
  return parameterValue(row.Value) as Value
}

/** The entries of a list that a setting holds; the setting may be empty. */
export async function listInParameter<Entry = ParameterChoice>(ParameterID: string): Promise<Entry[]> {
  const list = await GetParameter({ ParameterID })
  return Array.isArray(list) ? (list as Entry[]) : []
}

/** What the forms say below their people and photos. */
export const ruleTexts = () => listInParameter<string>(SETTINGS.RULES)

/** The same for a form that can do without them. */
export const helpTexts = () =>
  ruleTexts().catch((error: unknown) => {
    logFailure(error)
    return []
  })

export interface TurnLimit {
  Deadline?: unknown
  WorkDayEnum?: unknown
}

/**
 * How long a turn may last, by which the server tells what is late: without it a list would show late documents as in
 * time. It is read once; after a failure whoever tries again asks anew. `neededParameter` reads it where a missing setting
 * counts as a failure.
 */
export function turnLimit(read = GetParameter): () => Promise<TurnLimit> {
  let limit: Promise<TurnLimit> | undefined

  async function ask(): Promise<TurnLimit> {
    try {
      const Deadline = await read({ ParameterID: SETTINGS.DEADLINE })
      return { Deadline, WorkDayEnum: await read({ ParameterID: SETTINGS.WORK_DAYS }) }
    } catch (error) {
      limit = undefined
      throw error
    }
  }
  return () => (limit ??= ask())
}

/** An entry of a list that a setting holds. */
export interface ParameterChoice {
  id: string | number
  name: string
  children?: ParameterChoice[]
}

export const WorkFlowGetCommonInfos = action<string, CommonInfos>('WorkFlowGetCommonInfos')

/** What may be attached to a kind of document. */
export const attachmentCategories = (ItemName: string) =>
  ParameterSettingsExtList({ ItemName, ParameterID: SETTINGS.ATTACHMENTS, OrderBy: 'Number asc' })

export interface Decision {
  FlowID: string
  Status: string
  Desciption: string | null
  /** To whom a document goes back. */
  NodeID?: string
  AccountName?: string
}

export const UpdateWorkFlowWorkFlow = action<Decision>('UpdateWorkFlowWorkFlow')

type TaxWish = { BusinessTableID: string } | { BusinessTableIDList: string[] }

/** The tax categories of a contract, or of several. */
export const TaxDetailList = async (wish: TaxWish) =>
  (await action<TaxWish, TaxCategory[] | null>('TaxDetailList')(wish)) ?? []

export interface TaxedContract extends IncContract {
  TaxDetailList: TaxCategory[]
  /** Marked in the contract tree. */
  IsFocus?: boolean
}

interface ContractFilter {
  ProjectID: string
  ContractName?: string
  ChangeName?: string
}

const contractRows = action<ContractFilter, { IncContract: IncContract; TaxDetailList: TaxCategory[] }[] | null>(
  'GetListByOrgType',
)

/** The contracts of a project, each with its tax categories. */
export const GetListByOrgType = async (filter: ContractFilter): Promise<TaxedContract[]> =>
  ((await contractRows(filter)) ?? []).map(({ IncContract, TaxDetailList: lines }) => ({
    ...IncContract,
    TaxDetailList: lines,
  }))
