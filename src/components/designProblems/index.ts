import { NativeUtil } from '@/native'

export { default as DesignFollowed } from './DesignFollowed.vue'

const IDS = 'selectedIDArray'

/**
 * Opens the page that transfers the problems to another responsible person. The page at `path` is told when its list
 * has to reload.
 */
export function openProblemTransfer(ids: readonly string[], path: string) {
  NativeUtil.session(IDS, ids.join())
  NativeUtil.openPage('dsProblemsAssigned', { session: IDS, path })
}
