import { serverAction } from '@/app/request/actions'

export interface MaterialTypePassRate {
  MaterialTypeName: string
  AcceptanceCount: number
  /** In percent. */
  PassRate: number
}

const classesBy = serverAction<{ ProID: string; OrderBy: string }, MaterialTypePassRate[] | null>(
  'GetMaterialAcceptanceMaterialTypeList',
)

/** Loads the pass rates of the materials that were delivered to a project, by type of material. */
export const GetMaterialAcceptanceMaterialTypeList = async (
  ProID: string,
  isFalling: boolean,
): Promise<MaterialTypePassRate[]> =>
  (await classesBy({ ProID, OrderBy: `PassRate ${isFalling ? 'desc' : 'asc'}` })) ?? []
