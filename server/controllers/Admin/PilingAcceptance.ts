import type { PileToSave } from '../../../src/services/pileFoundation/records'
import { action } from '../../action'
import { acceptPile, deletePile, findPileMarks, readPile } from '../../work/pileFoundation'

export const GetProjectPicTagJsonList2 = action<{ ProjectPicID: string }>((call) =>
  findPileMarks(call, call.content.ProjectPicID),
)
export const GetPilingAcceptanceResponseModel = action<string>((call) => readPile(call, call.content))
export const Create = action<PileToSave>((call) => acceptPile(call, call.content))
export const Delete = action<string>((call) => deletePile(call, call.content))
