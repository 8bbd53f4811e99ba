import { randomBytes } from 'node:crypto'
import { action } from '../../action'

/** A token with which the phone opens the viewer of building models. */
export const GetViewToken = action(() => randomBytes(24).toString('base64url'))
