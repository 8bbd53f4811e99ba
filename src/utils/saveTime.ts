import { hash } from '@/utils'

/**
 * Creates the `saveLocalTime` that identifies a record in all drafts and requests. Call it once, when the form opens.
 */
export const newSaveLocalTime = () => hash(`${Date.now()} ${Math.random()}`)
