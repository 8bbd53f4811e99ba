import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import { pictureWithThumbnail } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { ParameterSettingExt } from '@/services/dictionaries'
import noPicture from '@/services/noPicture.svg'
import { currentProject } from '@/services/projects'
import {
  type CommonInfos,
  type CopiedAccount,
  APPROVAL_DOCUMENT_STATUS,
  type ApprovalImage,
  type ApprovalFlowNode,
  type TaxLine,
} from '@/services/workflow'
import { dayText } from '@/utils'
import { groupFilesByCategoryId } from './files'

/** An approver of a document. For a role without a person, `AccountID` is empty. */
export interface Approver extends ApprovalFlowNode {
  /** The address of the person's portrait. */
  url?: string
}

export interface DocumentPhoto extends GridPhoto {
  ID?: string
  Number?: number
  /** The photo was copied from another record: it is on the server already and isn't uploaded. */
  isFileUrl?: boolean
}

/** The values that the forms of all approval documents have in common. */
export interface DocumentValues<Record extends object> {
  /** Identifies the document in all attempts to send it, so that the server stores it only once. */
  saveLocalTime: string
  record: Record
  /** The status that the document gets when it is sent: 1 as a draft, 2 when it is submitted. */
  requestedStatus: number
  /** The document was submitted before: its approvers are fixed, and it can't become a draft again. */
  isEdit: boolean
  nodes: Approver[]
  copyRecipients: CopiedAccount[]
  photos: DocumentPhoto[]
  groups: AttachmentGroup[]
  taxLines: TaxLine[]
  removedLines: TaxLine[]
  /** Approvers, copy recipients and images as loaded from the server. If the user removes one, it is sent as deleted. */
  stored: { nodes: Approver[]; copied: CopiedAccount[]; images: ApprovalImage[] }
}

export const emptyDocumentValues = <Record extends object>(record: Record): DocumentValues<Record> => ({
  saveLocalTime: '',
  record,
  requestedStatus: APPROVAL_DOCUMENT_STATUS.ON_SITE,
  isEdit: false,
  nodes: [],
  copyRecipients: [],
  photos: [],
  groups: [],
  taxLines: [],
  removedLines: [],
  stored: { nodes: [], copied: [], images: [] },
})

export const dayTextOrNull = (time: string | null | undefined) => dayText(time) || null

interface OfProject {
  ProID?: string | null
  ProName?: string | null
  ProOrgID?: string | null
}

/** The project of a stored document, even if another one is open now. For a new document: the current project. */
export function projectOfDocument(record?: OfProject): Required<OfProject> {
  if (record?.ProID) return { ProID: record.ProID, ProName: record.ProName ?? null, ProOrgID: record.ProOrgID ?? null }
  const { ProID = null, ProName = null, OrgID: ProOrgID = null } = currentProject() ?? {}
  return { ProID, ProName, ProOrgID }
}

/** The signed-in user as the first person in the document's approval. */
export function currentUserAsApprover(): Approver {
  const user = signedInUser()
  return { AccountID: user?.ID ?? '', AccountName: user?.UserName ?? '' }
}

/** Converts an image from the server for a photo grid. An image without an address becomes a placeholder. */
export const toGridPhoto = ({ FileUrl, Label }: ApprovalImage) => ({
  ...(FileUrl ? pictureWithThumbnail(FileUrl) : { path: noPicture, thumb: noPicture }),
  label: Label ?? '',
})

export const toDocumentPhoto = (image: ApprovalImage): DocumentPhoto => ({
  ...toGridPhoto(image),
  target: image.FileUrl,
  ID: image.ID ?? undefined,
  Number: image.Number,
})

/** The form values of a stored document that all document kinds share. */
export function formValuesOfDocument(
  infos: CommonInfos | null,
  Status: number,
  categories: readonly ParameterSettingExt[],
  group = groupFilesByCategoryId,
) {
  const images = infos?.ImageList ?? []
  const copyRecipients = infos?.WorkFlowAccountList ?? []
  const nodes = infos?.WorkFlowNodeList ?? []
  return {
    isEdit: Status !== APPROVAL_DOCUMENT_STATUS.DRAFT,
    nodes,
    removedLines: [],
    copyRecipients,
    photos: images.map(toDocumentPhoto),
    groups: group(categories, infos?.FileItemList ?? []),
    stored: { nodes: [...nodes], copied: copyRecipients, images },
  } satisfies Partial<DocumentValues<object>>
}

/** The number 0 counts as filled in. */
export const isValueFilled = (value: unknown) => !([null, undefined, ''] as unknown[]).includes(value)
