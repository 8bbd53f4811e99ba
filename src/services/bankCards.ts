import { serverAction } from '@/app/request/actions'

export interface BankCard {
  BankNumber: string
  BankName: string
  AccountName: string
}

const bankCards = serverAction<{ IsDeleted: 0; OrderBy: string; OrgID: string }, BankCard[] | null>(
  'ZavivivuvuGetBrankList',
)

/** Returns the bank accounts to which a company can be paid, newest first. */
export const ZavivivuvuGetBrankList = async (OrgID: string) =>
  (await bankCards({ IsDeleted: 0, OrderBy: 'CreateTime DESC', OrgID })) ?? []
