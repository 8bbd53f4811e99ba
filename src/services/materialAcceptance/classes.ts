import { listOf } from '@/app/request/actions'
import { Utils } from '@/utils'

/** A class of building material; deliveries and samples belong to the lowest ones. */
export interface MaterialType {
  MaterialTypeID: string
  MaterialTypeName: string
  ParentID: string
}

export const getMaterialTypeList = listOf<void, MaterialType>('getMaterialTypeList')

export const classTree = (classes: readonly MaterialType[]) =>
  Utils.transformTreeData(classes, 'MaterialTypeName', 'desc', 'MaterialTypeID', 'ParentID')
