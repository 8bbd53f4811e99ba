import type { NewDisinfection } from '../../../../src/services/epidemicPrevention/records'
import { action } from '../../../action'
import { addDisinfection, readDisinfectionAreas } from '../../../work/disinfections'

export const right = '800403'

export const GetAntiepidemicAreaResponsetModel = action<{ ProjectID: string; CheckDate: string }>((call) =>
  readDisinfectionAreas(call, call.content),
)
export const Create = action<NewDisinfection>(addDisinfection)
