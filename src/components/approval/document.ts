import { reactive, watch } from 'vue'
import { signedInUser } from '@/app/permissions'
import { EventUtil } from '@/app/events'
import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import { type Loader, useLoader } from '@/components/list'
import { approvalState, type ApprovalState, attachmentCategories, type CommonInfos } from '@/services/workflow'
import type { FailureText } from '../failure'
import { groupFiles } from './files'
import { shownPhoto } from './values'

/** A document under approval, as its page shows it. */
export interface ShownDocument<Record> {
  record: Record
  infos: CommonInfos
  approval: ApprovalState
  groups: AttachmentGroup[]
  /** What was attached or removed since then. */
  keepFiles: (groups: AttachmentGroup[]) => void
  photos: { thumb: string; path: string; label: string }[]
  /** The names of those who have a copy. */
  copied: string
}

interface Options<Record extends { Status: number }> {
  /** Names what may be attached to this kind of document. */
  itemName: string
  /** Gets what is in sight so far, where its reader may have entered something. */
  load: (before?: Record) => Promise<{ record: Record; infos?: CommonInfos | null }>
  /** Its approval, where the record comes first, and then what may be attached to it. */
  approval?: () => Promise<CommonInfos | null>
  /** How files find their place; by the category that they name, unless told otherwise. */
  group?: typeof groupFiles
  failure?: FailureText
  /** The page tells its failure in place alone. */
  silent?: boolean
  line?: string
  /** What is in sight stays free while it is loaded anew. */
  coversOnce?: boolean
}

/** Loads a document with all that its approval has. It loads anew whenever another page has changed it. */
export function useDocument<Record extends { Status: number }>({
  itemName,
  load,
  approval,
  group = groupFiles,
  coversOnce,
  ...manners
}: Options<Record>): Loader<ShownDocument<Record>> {
  /** In sight: answers that were overtaken never come there. */
  let before: Record | undefined
  const loader = useLoader({
    waiting: () => (coversOnce && before ? null : ''),
    reloadOn: [EventUtil.ENUMS.REFRESH_LIST],
    ...manners,
    async load() {
      const known = approval ? null : await attachmentCategories(itemName)
      const { record, infos: own = null } = await load(before)
      const categories = known ?? (await attachmentCategories(itemName))
      const infos = approval ? await approval() : own
      const shown: ShownDocument<Record> = {
        record: reactive(record) as Record,
        infos: infos ?? {},
        approval: approvalState(infos, record.Status, signedInUser()?.ID),
        groups: group(categories, infos?.FileItemList ?? []),
        photos: (infos?.ImageList ?? []).map(shownPhoto),
        copied: (infos?.WorkFlowAccountList ?? []).map(({ AccountName }) => AccountName).join(),
        keepFiles(groups) {
          shown.groups = groups
        },
      }
      return shown
    },
  })
  watch(
    () => loader.data,
    (shown) => {
      before = shown?.record
    },
    { flush: 'sync' },
  )
  return loader
}
