import { serverAction, pagedAction } from '@/app/request/actions'
import { GetParameterSettingsExt } from '../dictionaries'
import { documentAction } from '../workflow/documentAction'
import type {
  DeclaredPilesFilter,
  PilingApplyFilter,
  PilingApplyItem,
  PilingApplyModel,
  PilingApplyResponse,
} from './records'

export * from './fields'
export * from './records'

export type ListedDeclaration = PilingApplyModel & { PilingApplyID: string; PilingApplyNo: string }

export const PilingApplyGetPageAuthority = pagedAction<PilingApplyFilter, ListedDeclaration>(
  'PilingApplyGetPageAuthority',
)

export const GetPilingApplyCurrentResponse = documentAction<DeclaredPilesFilter, PilingApplyResponse>(
  'GetPilingApplyCurrentResponse',
)

export const PilingApplyRevoke = serverAction<string>('PilingApplyRevoke')

export const PilingApplyItemSave = serverAction<PilingApplyItem>('PilingApplyItemSave')

/** Requests the fields that a declaration has for each pile of this type. */
export const readPileFillInFields = (PilingTypeID: string) =>
  GetParameterSettingsExt({
    ParameterID: '2c928803-2cf4-449a-832c-949da81bf0e8',
    ParameterValueID: PilingTypeID,
    ItemName: '填报字段',
    OrderBy: 'Number asc',
  })
