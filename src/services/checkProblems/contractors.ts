import { post, type RequestFields } from '@/app/request'
import { DBUtils } from '@/db'
import { storeChanges } from '@/sync/store'
import { Utils } from '@/utils'
import type { Contractor } from './records'

const TABLE = 't_contractors'

export const ContractorService = {
  /** The firms at work on a project: `PostContent` names its `ProID`, and the `TopOrgID` where it is known. */
  ContractorList: async (fields: RequestFields) => (await post<Contractor[]>('ContractorList', fields)).PostContent,

  /** The same from the phone; those of a project that isn't there are fetched, and stay on the phone. */
  async storedContractors(PostContent: { ProID: string; TopOrgID: string | null }): Promise<Contractor[]> {
    const stored = await DBUtils.sql.select<Contractor>(TABLE, { ProID: PostContent.ProID })
    if (stored.length) return stored
    const fetched = await ContractorService.ContractorList({ PostContent })
    // Nobody has to wait until they stand on the phone.
    storeChanges(TABLE, 'ContractorsID')([...fetched])
      .catch((error: unknown) => Utils.showErrorTips(error, 'storedContractors'))
    return fetched
  },
}
