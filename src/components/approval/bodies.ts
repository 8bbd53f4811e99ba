import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import type { FileItem } from '@/services/attachments'
import type { CopiedAccount, ApprovalImage, ApprovalFlowNode, TaxLine, WorkFlowModel } from '@/services/workflow'
import { type PhotoToSend, sendPhotos } from '@/sync/photos'
import { roundedText, productOfDecimals, sumOfDecimals } from '@/utils/decimals'
import { UserError } from '@/utils/userError'
import type { DocumentPhoto, DocumentValues, Approver } from './values'

const REMOVED = { IsDeleted: 1 }

/** Numbers the new items from 0; stored items keep their number. */
function numbered<Item extends { ID?: string | null; Number?: number }>(items: readonly Item[]): Item[] {
  let next = 0
  return items.map((item) => (item.ID ? item : { ...item, Number: next++ }))
}

const gone = <Item extends { ID?: string | null }>(
  stored: readonly Item[],
  current: readonly { ID?: string | null }[],
) => stored.filter(({ ID }) => !current.some((item) => item.ID === ID)).map((item) => ({ ...item, ...REMOVED }))

const personOf = ({ AccountID, AccountName }: Approver): ApprovalFlowNode => ({ AccountID, AccountName })

/** Keeps all fields that the server has sent, but not the portrait's address, which only the form uses. */
const wholeNode = (node: Approver) => ({ ...node, url: undefined })

/** Leaves out roles without a person. A person with several roles is sent once, in his last role. */
function withRoles(nodes: readonly Approver[]): ApprovalFlowNode[] {
  const last = new Map(nodes.map(({ AccountID }, place) => [AccountID, place]))
  return nodes.filter(({ AccountID }, place) => AccountID && last.get(AccountID) === place).map(wholeNode)
}

/**
 * Gives people who are on the stored route the ids of their entries, up to the first new person. Those after him get
 * new entries, too: a server that lists new entries last would change the order otherwise.
 */
function withStoredIds(people: readonly ApprovalFlowNode[], stored: readonly Approver[]): ApprovalFlowNode[] {
  let rest = stored
  return people.map((person) => {
    const place = rest.findIndex(({ AccountID }) => AccountID === person.AccountID)
    const { NodeID, FlowID, IsDeleted } = rest[place] ?? {}
    rest = NodeID ? rest.slice(place + 1) : []
    return NodeID ? { ...person, NodeID, FlowID, IsDeleted } : person
  })
}

/**
 * The approvers for the request, then the stored entries that it no longer needs, marked as deleted: a server may keep
 * all others. Empty for a document that was submitted before, since its approvers are fixed.
 */
export function approversToSend(
  { nodes, stored, isEdit }: DocumentValues<object>,
  hasRoles: boolean,
): ApprovalFlowNode[] {
  if (isEdit) return []
  const current = withStoredIds(hasRoles ? withRoles(nodes) : nodes.map(personOf), stored.nodes)
  const removed = stored.nodes.filter(({ NodeID }) => !current.some((node) => node.NodeID === NodeID))
  return [...current, ...removed.map((node) => ({ ...wholeNode(node), ...REMOVED }))]
}

export const copyRecipientsToSend = ({ copyRecipients, stored }: DocumentValues<object>): CopiedAccount[] => [
  ...numbered(copyRecipients),
  ...gone(stored.copied, copyRecipients),
]

const isNew = ({ ID, isFileUrl }: DocumentPhoto) => !ID && !isFileUrl

const photosLost = (cause: unknown) => new UserError('图片上传失败！', { cause })

/**
 * Uploads the new photos, then returns the list of images for the request. Stored images that the user removed are in
 * it, marked as deleted.
 */
export async function uploadNewImages(
  photos: readonly DocumentPhoto[],
  stored: readonly ApprovalImage[],
  failure: (cause: unknown) => unknown = photosLost,
): Promise<ApprovalImage[]> {
  const files = await sendPhotos(photos.filter(isNew) as PhotoToSend[], () => undefined).catch((error: unknown) => {
    throw failure(error)
  })
  const images = photos.map(({ ID, Number, label, target, isFileUrl, ...photo }) => ({
    FileUrl: isNew({ ID, isFileUrl, ...photo }) ? files.shift()!.Address : (target ?? ''),
    Label: label ?? '',
    Number,
    ...(ID && { ID, IsDeleted: 0 }),
    ...(isFileUrl && { isFileUrl }),
  }))
  return [...numbered(images), ...gone(stored, images)]
}

export function attachmentsToSend({ groups }: DocumentValues<object>, hasNames = true): FileItem[] {
  const files = groups.flatMap(({ list }) => list ?? [])
  return numbered(
    files.map(
      ({ ID, FileItemID, FileItemName, FileUrl, FileName, FileSize, CreaterName, Number, IsDeleted }) =>
        ({
          ...(ID && { ID, IsDeleted }),
          FileItemID,
          ...(hasNames && { FileItemName }),
          FileUrl,
          FileName,
          FileSize,
          CreaterName,
          Number,
        }) as FileItem,
    ),
  )
}

/** The ids and names of the copy recipients, for records that have fields for them. */
export const copyRecipientFields = ({ copyRecipients }: Pick<DocumentValues<object>, 'copyRecipients'>) => ({
  workFlowAccountNameIds: copyRecipients.map(({ AccountID }) => AccountID).join(),
  workFlowAccountNameStr: copyRecipients.map(({ AccountName }) => AccountName).join(),
})

/**
 * Returns the copy recipients for the request. An entry that the server has stored keeps its id. Removed recipients
 * come first, marked as deleted.
 */
export function copyRecipientsWithStoredIds({
  copyRecipients,
  stored,
}: Pick<DocumentValues<object>, 'copyRecipients' | 'stored'>): CopiedAccount[] {
  const has = (people: readonly CopiedAccount[], id: string) => people.find(({ AccountID }) => AccountID === id)
  return [
    ...stored.copied
      .filter(({ AccountID }) => !has(copyRecipients, AccountID))
      .map((person) => ({ ...person, ...REMOVED })),
    ...copyRecipients.map(({ AccountID, AccountName, Number }, place) => {
      const ID = has(stored.copied, AccountID)?.ID
      return { AccountID, AccountName, Number: Number ?? place, ...(ID && { ID }) }
    }),
  ]
}

/** The attachments of all categories, numbered anew from 0. */
export const attachmentsNumberedFromZero = ({ groups }: Pick<DocumentValues<object>, 'groups'>) =>
  groups
    .flatMap(({ list }) => list ?? [])
    .map(
      ({ FileItemID, FileUrl, CreaterName, FileName, FileSize, ID, IsDeleted }, Number) =>
        ({
          FileItemID,
          FileUrl,
          CreaterName,
          FileName,
          FileSize,
          Number,
          ID: ID ?? null,
          IsDeleted: IsDeleted ?? 0,
        }) as FileItem,
    )

/** The attachments of all categories with all their fields, numbered anew from 1. */
export const attachmentsNumberedFromOne = (groups: readonly AttachmentGroup[]): FileItem[] =>
  groups.flatMap(({ list }) => list ?? []).map((file, index) => ({ ...file, Number: index + 1 }))

/** The line's amount before tax; null if no amount is entered. */
const beforeTax = ({ AssessAmountTax, TaxRate }: TaxLine) =>
  productOfDecimals(AssessAmountTax, sumOfDecimals([1, -TaxRate]))

/** The line's amount before tax, with two decimals. */
export const roundedAmountBeforeTax = (line: TaxLine) => roundedText(beforeTax(line) ?? 0)

/**
 * Recalculates the amounts before tax from the present amounts and rates. Deleted lines that the server has stored
 * follow at the end.
 */
export const taxLinesToSend = ({ taxLines, removedLines }: DocumentValues<object>): TaxLine[] => [
  ...taxLines.map((line) => ({ ...line, AssessAmount: beforeTax(line) ?? '' })),
  ...removedLines,
]

/** Uploads the new photos, then returns the approvers, copy recipients, images and attachments for the request. */
export async function createWorkFlowModel(
  values: DocumentValues<object>,
  { hasRoles = false, hasFileNames = true } = {},
): Promise<WorkFlowModel> {
  const ImageList = await uploadNewImages(values.photos, values.stored.images)
  return {
    WorkFlowNodeList: approversToSend(values, hasRoles),
    RtAccountList: copyRecipientsToSend(values),
    ImageList,
    FileItemList: attachmentsToSend(values, hasFileNames),
  }
}

/**
 * The document's cover picture is its first remaining photo. Without photos the result is undefined: the record keeps
 * its old cover.
 */
export const coverPictureField = ({ ImageList }: WorkFlowModel) => {
  const first = ImageList.find(({ IsDeleted }) => !IsDeleted)
  return first && { ImgUrl: first.FileUrl }
}
