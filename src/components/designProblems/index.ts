import { NativeUtil } from '@/native'

export { default as DesignFollowed } from './DesignFollowed.vue'

const IDS = 'selectedIDArray'

/**
 * Lets the user hand these problems to somebody else; the page at `path` hears when it is done. `isStored`: it shows them
 * as the phone has them.
 */
export function openTransfer(ids: readonly string[], path: string, isStored = false) {
  NativeUtil.session(IDS, ids.join())
  NativeUtil.openPage('dsProblemsAssigned', { session: IDS, path, ...(isStored && { isStored }) })
}
