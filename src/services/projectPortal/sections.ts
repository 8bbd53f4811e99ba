import { action } from '@/app/request/actions'

export interface Section {
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
}

const list = action<{ ProID: string; OrderBy: string }, Section[] | null>('GetPageListPrimaryContractRange')

/** Loads the contract sections of a project, newest first. */
export const GetPageListPrimaryContractRange = async (ProID: string): Promise<Section[]> =>
  (await list({ ProID, OrderBy: 'CreateTime desc' })) ?? []
