import type { PilingApplyItem } from '../../../src/services/pilingApply/records'
import { action } from '../../action'
import { performOnce } from '../../company/receipts'
import { savePileCount } from '../../work/pilingApplies'

export const Save = action<PilingApplyItem>((call) => {
  const save = () => savePileCount(call)
  performOnce(call, 'pile count', save, { correct: save })
})
