import { needNetwork } from '@/app/online'
import { post, type RequestFields } from '@/app/request'
import { DBUtils } from '@/db'
import { storeChanges } from '@/sync/store'
import { logged } from '@/utils'
import type { Contractor } from './records'

/** Stands for the owner, and for nobody, where firms are named. */
export const OTHER_UNIT = '甲方/其他单位'

const TABLE = 't_contractors'

export const ContractorService = {
  /** The firms at work on a project: `PostContent` names its `ProID`, and the `TopOrgID` where it is known. */
  ContractorList: async (fields: RequestFields) =>
    (await post<Contractor[] | null>('ContractorList', fields)).PostContent ?? [],

  storedContractors: (ProID: string) => DBUtils.sql.select<Contractor>(TABLE, { ProID }),

  /** Those of a project that isn't on the phone yet; they stay there. */
  async fetchContractors(PostContent: { ProID: string; TopOrgID: string | null }): Promise<Contractor[]> {
    needNetwork()
    const fetched = await ContractorService.ContractorList({ PostContent })
    // Nobody has to wait until they stand on the phone.
    storeChanges(TABLE, 'ContractorsID')([...fetched]).catch(logged('fetchContractors'))
    return fetched.filter(({ IsDeleted }) => !IsDeleted)
  },
}
