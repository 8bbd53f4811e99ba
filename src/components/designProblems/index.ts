import { NativeUtil } from '@/native'

export { default as DesignFollowed } from './DesignFollowed.vue'

const IDS = 'selectedIDArray'

/** Lets the user hand these problems to somebody else; the page at `path` hears when it is done. */
export function openTransfer(ids: readonly string[], path: string) {
  NativeUtil.session(IDS, ids.join())
  NativeUtil.openPage('dsProblemsAssigned', { session: IDS, path })
}
