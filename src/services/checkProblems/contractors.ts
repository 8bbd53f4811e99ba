import { throwIfOffline } from '@/app/online'
import { post, type RequestFields } from '@/app/request'
import { DBUtils } from '@/db'
import { createChangedRowsWriter } from '@/sync/store'
import { logAndReturn } from '@/utils'
import type { Contractor } from './records'

/** Offered beside the firms of a project: the owner, or a firm that isn't listed. */
export const OTHER_FIRM_TEXT = '甲方/其他单位'

const TABLE = 't_contractors'

export const ContractorService = {
  /** Requests the firms that work on a project. `PostContent` needs its `ProID` and may name its `TopOrgID`. */
  ContractorList: async (fields: RequestFields) =>
    (await post<Contractor[] | null>('ContractorList', fields)).PostContent ?? [],

  storedContractors: (ProID: string) => DBUtils.sql.select<Contractor>(TABLE, { ProID }),

  /** Requests the firms of a project, and stores them on the phone. Throws without a network. */
  async fetchContractors(PostContent: { ProID: string; TopOrgID: string | null }): Promise<Contractor[]> {
    throwIfOffline()
    const fetched = await ContractorService.ContractorList({ PostContent })
    // Not awaited: the caller needs the firms before they are stored.
    createChangedRowsWriter(TABLE, 'ContractorsID')([...fetched]).catch(logAndReturn('fetchContractors'))
    return fetched.filter(({ IsDeleted }) => !IsDeleted)
  },
}
