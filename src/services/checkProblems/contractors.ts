import { post, type RequestFields } from '@/app/request'
import type { Contractor } from './records'

export const ContractorService = {
  /** The firms at work on a project: `PostContent` names its `ProID`, and the `TopOrgID` where it is known. */
  ContractorList: async (fields: RequestFields) => (await post<Contractor[]>('ContractorList', fields)).PostContent,
}
