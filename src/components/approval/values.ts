import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import { pictureAt } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { ParameterSettingExt } from '@/services/dictionaries'
import noPicture from '@/services/noPicture.svg'
import { currentProject } from '@/services/projects'
import {
  type CommonInfos,
  type CopiedAccount,
  DOCUMENT_STATUS,
  type FlowImage,
  type FlowNode,
  type TaxLine,
} from '@/services/workflow'
import { dayText } from '@/utils'
import { groupFiles } from './files'

/** A person on the route; a role that nobody fills yet has no account. */
export interface FormNode extends FlowNode {
  /** Of the head picture. */
  url?: string
}

export interface DocumentPhoto extends GridPhoto {
  ID?: string
  Number?: number
  /** The server has it already, as part of another record. */
  isFileUrl?: boolean
}

/** What the form of any document under approval holds. */
export interface DocumentValues<Record extends object> {
  /** Identifies the document through every attempt to send it. */
  saveLocalTime: string
  record: Record
  /** 1: it is saved as a draft. 2: it is submitted. */
  wanted: number
  /** Submitted before: its route stands, and it can't become a draft again. */
  isEdit: boolean
  nodes: FormNode[]
  removedNodes: FormNode[]
  copied: CopiedAccount[]
  photos: DocumentPhoto[]
  groups: AttachmentGroup[]
  taxLines: TaxLine[]
  removedLines: TaxLine[]
  /** As they were loaded: what is missing later was removed. */
  stored: { copied: CopiedAccount[]; images: FlowImage[] }
}

export const emptyDocument = <Record extends object>(record: Record): DocumentValues<Record> => ({
  saveLocalTime: '',
  record,
  wanted: DOCUMENT_STATUS.ON_SITE,
  isEdit: false,
  nodes: [],
  removedNodes: [],
  copied: [],
  photos: [],
  groups: [],
  taxLines: [],
  removedLines: [],
  stored: { copied: [], images: [] },
})

export const dayOf = (time: string | null | undefined) => dayText(time) || null

interface OfProject {
  ProID?: string | null
  ProName?: string | null
  ProOrgID?: string | null
}

/** A document stays with its project, whatever is open when it comes back; a new one belongs to the current project. */
export function projectOf(record?: OfProject): Required<OfProject> {
  if (record?.ProID) return { ProID: record.ProID, ProName: record.ProName ?? null, ProOrgID: record.ProOrgID ?? null }
  const { ProID = null, ProName = null, OrgID: ProOrgID = null } = currentProject() ?? {}
  return { ProID, ProName, ProOrgID }
}

/** Whoever fills in the form begins its route. */
export function initiator(): FormNode {
  const user = signedInUser()
  return { AccountID: user?.ID ?? '', AccountName: user?.UserName ?? '' }
}

/** A photo of the server for a grid; one without an address still has its place there. */
export const shownPhoto = ({ FileUrl, Label }: FlowImage) => ({
  ...(FileUrl ? pictureAt(FileUrl) : { path: noPicture, thumb: noPicture }),
  label: Label ?? '',
})

export const photoOf = (image: FlowImage): DocumentPhoto => ({
  ...shownPhoto(image),
  target: image.FileUrl,
  ID: image.ID ?? undefined,
  Number: image.Number,
})

/** The part of a stored document that all kinds share. */
export function loadedDocument(
  infos: CommonInfos | null,
  Status: number,
  categories: readonly ParameterSettingExt[],
  group = groupFiles,
) {
  const images = infos?.ImageList ?? []
  const copied = infos?.WorkFlowAccountList ?? []
  return {
    isEdit: Status !== DOCUMENT_STATUS.DRAFT,
    nodes: infos?.WorkFlowNodeList ?? [],
    removedNodes: [],
    removedLines: [],
    copied,
    photos: images.map(photoOf),
    groups: group(categories, infos?.FileItemList ?? []),
    stored: { copied, images },
  } satisfies Partial<DocumentValues<object>>
}

/** A 0 is an entry, too. */
export const isFilled = (value: unknown) => !([null, undefined, ''] as unknown[]).includes(value)
