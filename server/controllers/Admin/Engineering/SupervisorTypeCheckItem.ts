import { action } from '../../../action'
import { stationCheckItems } from '../../../dictionaries/stationTypes'

export const List = action(({ store }) => store.table(stationCheckItems).all())
