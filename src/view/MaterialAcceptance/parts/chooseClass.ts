import { shell } from '@shell'
import { choose } from '@/components/choose'
import type { MaterialType } from '@/services/materialAcceptance'

/** Lets the user choose the material type of a record. `event` is the event with which the chooser page returns it. */
export async function chooseMaterialType(
  record: { MaterialTypeID: string | null; MaterialTypeName: string | null },
  event: string,
) {
  const chosen = await choose<Partial<MaterialType>>('materialClassification', {}, event)
  if (!chosen) return
  const { MaterialTypeID, MaterialTypeName = null } = chosen
  if (MaterialTypeID) Object.assign(record, { MaterialTypeID, MaterialTypeName })
  else shell.toast('参数非法')
}
