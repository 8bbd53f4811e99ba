import { serverAction } from '@/app/request/actions'

export interface ContractSection {
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
}

const list = serverAction<{ ProID: string; OrderBy: string }, ContractSection[] | null>(
  'GetPageListPrimaryContractRange',
)

/** Loads the contract sections of a project, newest first. */
export const GetPageListPrimaryContractRange = async (ProID: string): Promise<ContractSection[]> =>
  (await list({ ProID, OrderBy: 'CreateTime desc' })) ?? []
