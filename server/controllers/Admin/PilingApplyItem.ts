import { action } from '../../action'
import { saveCount } from '../../work/pilingApplies'

export const Save = action(saveCount)
