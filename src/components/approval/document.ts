import { reactive, watch } from 'vue'
import { signedInUser } from '@/app/permissions'
import { EventUtil } from '@/app/events'
import { useRecordChange } from '@/app/recordChange'
import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import { type Loader, useLoader } from '@/components/list'
import {
  approvalStateForUser,
  type ApprovalState,
  readAttachmentCategories,
  type CommonInfos,
} from '@/services/workflow'
import type { FailureText } from '../failure'
import { groupFilesByCategoryId } from './files'
import { toGridPhoto } from './values'

/** An approval document with everything that its page shows. */
export interface ShownDocument<Record> {
  record: Record
  infos: CommonInfos
  approval: ApprovalState
  groups: AttachmentGroup[]
  /** Shows the attachments as the user has changed them. */
  showChangedFiles: (groups: AttachmentGroup[]) => void
  photos: { thumb: string; path: string; label: string }[]
  /** The names of the copy recipients, joined by commas. */
  copyRecipientNames: string
}

interface Options<Record extends { Status: number }> {
  id: string
  /** The name of this document kind in the server's settings, which list its attachment categories. */
  itemName: string
  /** Receives the record that the page shows now, if there is one, so that the user's entries can be taken over. */
  load: (before?: Record) => Promise<{ record: Record; infos?: CommonInfos | null }>
  /** Loads the approval data separately, after the record and the attachment categories. */
  approval?: () => Promise<CommonInfos | null>
  /** Puts the files into their categories. By default they are matched by category id. */
  group?: typeof groupFilesByCategoryId
  failure?: FailureText
  /** Shows no toast when loading fails: the page shows the failure itself. */
  silent?: boolean
  /** Label of failures in the error log. */
  logLabel?: string
  /** Shows the waiting layer only until there is a document, so that the page can be used during a reload. */
  coversOnce?: boolean
}

/**
 * Loads an approval document with its photos, attachments and approval state, and reloads it when another page has
 * changed it.
 */
export function useApprovalDocument<Record extends { Status: number }>({
  id,
  itemName,
  load,
  approval,
  group = groupFilesByCategoryId,
  coversOnce,
  ...manners
}: Options<Record>): Loader<ShownDocument<Record>> {
  /** The record that the page shows. */
  let before: Record | undefined
  const loader = useLoader({
    waiting: () => (coversOnce && before ? null : ''),
    reloadOn: [EventUtil.ENUMS.REFRESH_LIST],
    ...manners,
    async load() {
      const known = approval ? null : await readAttachmentCategories(itemName)
      const { record, infos: own = null } = await load(before)
      const categories = known ?? (await readAttachmentCategories(itemName))
      const infos = approval ? await approval() : own
      const shown: ShownDocument<Record> = {
        record: reactive(record) as Record,
        infos: infos ?? {},
        approval: approvalStateForUser(infos, record.Status, signedInUser()?.ID),
        groups: group(categories, infos?.FileItemList ?? []),
        photos: (infos?.ImageList ?? []).map(toGridPhoto),
        copyRecipientNames: (infos?.WorkFlowAccountList ?? []).map(({ AccountName }) => AccountName).join(),
        showChangedFiles(groups) {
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
  // The user may have opened the document a second time from a message, and have decided on it there.
  useRecordChange((changed) => changed === id, loader.reload)
  return loader
}
