import { tellUnlessTold } from '@/app/errorLog'
import { signedInUser } from '@/app/permissions'
import { isLossConfirmed } from '@/native/confirming'
import type { UploadedFile } from '@/native/transfers'
import { whileWaiting } from '@/native/waiting'
import { type FileItem, GetCommonFileItemList, UpdateCommonInfo } from '@/services/attachments'
import { Utils } from '@/utils'

/** What may be attached to a kind of document, as the server sets it, with the files that are. */
export interface AttachmentGroup {
  id?: string
  ParameterExtID: string
  ParameterExtName?: string
  /** Help for the user. */
  ParameterExtValue?: string
  IsMust?: boolean | number
  list?: FileItem[]
}

/** The approval that is running for the record, if one is. */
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

/** Files that a document has taken over name a category of another one: they stay in the group in which they stood. */
function filesIn(group: AttachmentGroup, groups: readonly AttachmentGroup[], stored: readonly FileItem[]) {
  const places = new Map(groups.flatMap((each) => (each.list ?? []).map(({ ID }) => [ID, each] as const)))
  return stored.filter(({ ID, FileItemID }) =>
    ID && places.has(ID) ? places.get(ID) === group : FileItemID === group.ParameterExtID,
  )
}

const isDone = ({ ID, FileUrl, IsDeleted }: FileItem, stored: readonly FileItem[]) =>
  IsDeleted ? !stored.some((file) => file.ID === ID) : stored.some((file) => file.FileUrl === FileUrl)

/** A file that is chosen once more has another address. */
const isSameChange = (one: FileItem, other: FileItem) =>
  one.ID === other.ID &&
  one.FileItemID === other.FileItemID &&
  one.FileName === other.FileName &&
  one.FileSize === other.FileSize

/**
 * Files are added and removed in the form, which is sent as a whole; while an approval runs, each change goes to the
 * server at once, and shows when the server has it.
 */
export function useAttachments({ groups, flow, change }: Owner) {
  let writing = Promise.resolve()

  /** The last change, until the list shows what has become of it. */
  let unseen: { item: FileItem; id: string } | null = null

  async function read(id: string, MainID: string) {
    const stored = await GetCommonFileItemList(MainID)
    const present = copy(groups())
    change(
      present.map((group) =>
        group.ParameterExtID === id ? { ...group, list: filesIn(group, present, stored) } : group,
      ),
    )
    unseen = null
    return stored
  }

  async function write(item: FileItem, id: string, { MainID, FlowID }: { MainID: string; FlowID: string }) {
    // Its answer got lost: whoever sees nothing of his change makes it once more.
    const before = unseen
    if (before && isDone(before.item, await read(before.id, MainID)) && isSameChange(before.item, item)) return
    unseen = { item, id }
    try {
      await UpdateCommonInfo({ FlowID, FileItemList: [item] })
    } finally {
      await read(id, MainID)
    }
  }

  /** False where the form keeps the change. One follows the other, so that the last list that is read is the newest. */
  function writeAtOnce(item: FileItem, { ParameterExtID }: AttachmentGroup): boolean {
    const { MainID, FlowID } = flow()
    if (!MainID || !FlowID) return false
    writing = writing
      .then(() => whileWaiting(() => write(item, ParameterExtID, { MainID, FlowID })))
      .catch((error: unknown) => {
        tellUnlessTold(error)
        Utils.showErrorTips(error, 'AttachmentList')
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
      if (isAsked && !(await isLossConfirmed('操作确认', '是否删除该文件？'))) return
      const removed = { ...item, IsDeleted: 1 }
      if (!writeAtOnce(removed, group))
        changeList(index, (list) => list.map((each, at) => (at === place ? removed : each)))
    },
  }
}
