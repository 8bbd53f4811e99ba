import { listAction } from '@/app/request/actions'
import { Utils } from '@/utils'

/** A type of building material. Types form a tree by `ParentID`. */
export interface MaterialType {
  MaterialTypeID: string
  MaterialTypeName: string
  ParentID: string
}

export const getMaterialTypeList = listAction<void, MaterialType>('getMaterialTypeList')

export const materialTypeTree = (classes: readonly MaterialType[]) =>
  Utils.transformTreeData(classes, 'MaterialTypeName', 'desc', 'MaterialTypeID', 'ParentID')
