import { randomBytes } from 'node:crypto'
import { action } from '../../action'

/** Lets somebody who is signed in open the viewer of building models. */
export const GetViewToken = action(() => randomBytes(24).toString('base64url'))
