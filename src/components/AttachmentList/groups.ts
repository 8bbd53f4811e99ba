import { showFailureUnlessShown } from '@/app/errorLog'
import { signedInUser } from '@/app/permissions'
import { askToConfirmLoss } from '@/native/confirming'
import type { UploadedFile } from '@/native/transfers'
import { runWithWaitingLayer } from '@/native/waiting'
import { type FileItem, GetCommonFileItemList, UpdateCommonInfo } from '@/services/attachments'
import { Utils, logHandledError } from '@/utils'
import { newSaveLocalTime } from '@/utils/saveTime'

/** A category of a document's attachments, with the files attached so far. */
export interface AttachmentGroup {
  id?: string
  ParameterExtID: string
  ParameterExtName?: string
  /** Help text for the user. */
  ParameterExtValue?: string
  IsMust?: boolean | number
  list?: FileItem[]
}

/** Ids of the record and of its approval, if it has one. */
interface Flow {
  MainID?: string | null
  FlowID?: string | null
}

interface Owner {
  groups(): readonly AttachmentGroup[]
  flow(): Flow
  change(groups: AttachmentGroup[]): void
}

const copy = (groups: readonly AttachmentGroup[]) => Utils.objectCopy(groups) as AttachmentGroup[]

function newItem(group: AttachmentGroup, { Address, FileName }: UploadedFile, FileSize: number): FileItem {
  const user = signedInUser()
  return {
    FileItemID: group.ParameterExtID,
    FileItemName: group.ParameterExtName ?? '',
    FileUrl: Address,
    FileName,
    FileSize,
    CreaterID: user?.ID,
    CreaterName: user?.UserName,
    Number: group.list?.length ?? 0,
  }
}

/**
 * Returns the stored files of `group`. A file copied from another document names a category of that document, so it
 * stays in the group that has shown it.
 */
function filesIn(group: AttachmentGroup, groups: readonly AttachmentGroup[], stored: readonly FileItem[]) {
  const places = new Map(groups.flatMap((each) => (each.list ?? []).map(({ ID }) => [ID, each] as const)))
  return stored.filter(({ ID, FileItemID }) =>
    ID && places.has(ID) ? places.get(ID) === group : FileItemID === group.ParameterExtID,
  )
}

/**
 * Adds and removes attachments. If `flow` has both ids, each change is sent at once, and the list shows it when the
 * server has stored it. Otherwise only the list changes, and the form sends the list later.
 */
export function useAttachments({ groups, flow, change }: Owner) {
  let writing = Promise.resolve()

  /** The `saveLocalTime` of each change since the list of its group was read: it may have arrived without a response. */
  const unconfirmed: Record<string, Record<string, string>> = {}

  async function read(id: string, MainID: string) {
    const stored = await GetCommonFileItemList(MainID)
    const present = copy(groups())
    change(
      present.map((group) =>
        group.ParameterExtID === id ? { ...group, list: filesIn(group, present, stored) } : group,
      ),
    )
    delete unconfirmed[id]
  }

  async function write(item: FileItem, id: string, { MainID, FlowID }: { MainID: string; FlowID: string }) {
    // Leaves out the address: a file that is chosen again gets a new one.
    const change = [item.ID, item.FileName, item.FileSize].join()
    const saveLocalTime = ((unconfirmed[id] ??= {})[change] ??= newSaveLocalTime())
    try {
      await UpdateCommonInfo({ FlowID, FileItemList: [item] }, { saveLocalTime })
    } finally {
      await read(id, MainID)
    }
  }

  /**
   * Sends the change if `flow` has both ids; otherwise returns false. Sends one change after another, so that the last
   * list read is the newest.
   */
  function writeAtOnce(item: FileItem, { ParameterExtID }: AttachmentGroup): boolean {
    const { MainID, FlowID } = flow()
    if (!MainID || !FlowID) return false
    writing = writing
      .then(() => runWithWaitingLayer(() => write(item, ParameterExtID, { MainID, FlowID })))
      .catch((error: unknown) => {
        showFailureUnlessShown(error)
        logHandledError(error, 'AttachmentList')
      })
    return true
  }

  function changeList(index: number, edit: (list: FileItem[]) => FileItem[]) {
    const changed = copy(groups())
    changed[index]!.list = edit(changed[index]!.list ?? [])
    change(changed)
  }

  return {
    add(index: number, uploaded: UploadedFile, size: number) {
      const item = newItem(groups()[index]!, uploaded, size)
      if (!writeAtOnce(item, groups()[index]!)) changeList(index, (list) => [...list, item])
    },

    async remove(index: number, place: number) {
      const group = groups()[index]!
      const item = group.list![place]!
      if (!item.ID) return changeList(index, (list) => list.filter((_, each) => each !== place))
      const { MainID, FlowID } = flow()
      const isAsked = Boolean(MainID && FlowID)
      if (isAsked && !(await askToConfirmLoss('操作确认', '是否删除该文件？'))) return
      const removed = { ...item, IsDeleted: 1 }
      if (!writeAtOnce(removed, group))
        changeList(index, (list) => list.map((each, at) => (at === place ? removed : each)))
    },
  }
}
