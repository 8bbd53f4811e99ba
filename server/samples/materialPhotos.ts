import { sampleId } from '../company/records'
import { materialPhotosByParty } from '../dictionaries/materials'
import { parameterExtensions } from '../dictionaries/records'
import type { Store } from '../store/store'

/** The `ParameterID` by which the application requests the kinds of photos that each party takes. */
const PHOTO_TYPES = 'fdcdaec4-77c5-4a89-9610-131ad5f3a34a'

export function fill(store: Store): void {
  for (const [ItemName, photos] of Object.entries(materialPhotosByParty)) {
    Object.entries(photos).forEach(([name, ParameterExtValue], index) =>
      store.table(parameterExtensions).put({
        ParameterExtID: sampleId(`extension ${ItemName} ${name}`),
        ParameterID: PHOTO_TYPES,
        ItemName,
        ParameterExtValue,
        ParameterExtName: name.replace('*', ''),
        Number: index + 1,
        IsMust: name.startsWith('*'),
      }),
    )
  }
}
