import { action } from '@/app/request/actions'

/** A contract section. */
export interface Section {
  PrimaryContractRangeID: string
  PrimaryContractRangeName: string
}

const list = action<{ ProID: string; OrderBy: string }, Section[] | null>('GetPageListPrimaryContractRange')

/** Those of a project, the newest first. */
export const GetPageListPrimaryContractRange = async (ProID: string): Promise<Section[]> =>
  (await list({ ProID, OrderBy: 'CreateTime desc' })) ?? []
