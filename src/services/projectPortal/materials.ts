import { action } from '@/app/request/actions'

export interface MaterialClassRate {
  MaterialTypeName: string
  AcceptanceCount: number
  /** In percent. */
  PassRate: number
}

const classesBy = action<{ ProID: string; OrderBy: string }, MaterialClassRate[] | null>(
  'GetMaterialAcceptanceMaterialTypeList',
)

/** Loads the pass rates of the materials that were delivered to a project, by type of material. */
export const GetMaterialAcceptanceMaterialTypeList = async (
  ProID: string,
  isFalling: boolean,
): Promise<MaterialClassRate[]> => (await classesBy({ ProID, OrderBy: `PassRate ${isFalling ? 'desc' : 'asc'}` })) ?? []
