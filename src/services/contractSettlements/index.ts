import { pagedAction } from '@/app/request/actions'
import { ParameterSettingsExtList } from '@/services/dictionaries'
import { documentAction } from '../workflow/documentAction'
import type { ContractSettlement, SettlementFilter, SettlementModel } from './records'

export type * from './records'

export const GetContractSettlement = documentAction<string, SettlementModel>('GetContractSettlement')

type ListedSettlement = ContractSettlement & { ContractSettlementID: string; Status: number }

export const ContractSettlementAGPA = pagedAction<SettlementFilter, ListedSettlement>('ContractSettlementAGPA')

export const readSettlementTypes = () =>
  ParameterSettingsExtList({
    ParameterID: '4c44474c-35da-4484-891d-23a65652cff6',
    ItemName: '结算类型',
    OrderBy: 'Number asc',
  })
