import { action } from '../../../action'
import { readScheme } from '../../../work/foundationPits'

export const GetSingle = action<string>(call => readScheme(call, call.content))
