import { action } from '../../action'
import { savePileCount } from '../../work/pilingApplies'

export const Save = action(savePileCount)
