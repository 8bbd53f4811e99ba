import { type DocumentPhoto, type DocumentValues, sentNodes } from '@/components/approval'
import { UploadRefusal } from '@/app/objectStorage/failure'
import type { FileItem } from '@/services/attachments'
import type { PilingApplyBody, PilingApplyDetail, PilingApplyItem, PilingApplyModel } from '@/services/pilingApply'
import type { CopiedAccount, FlowImage } from '@/services/workflow'
import { type Photo, sendPhotos } from '@/sync/photos'
import { UserError } from '@/utils/userError'
import type { PileGroup, ValuedPile } from './groups'

type Values = DocumentValues<PilingApplyModel>

/** Of a pile: it came into the declaration with the values of that pile. */
export interface PilePhoto extends DocumentPhoto {
  PilingAcceptanceID?: string
  PilingAcceptanceImgID?: string
}

const REMOVED = { IsDeleted: 1 }

/** Who was chosen before and is no longer comes first. */
export function sentCopies({ copied, stored }: Pick<Values, 'copied' | 'stored'>): CopiedAccount[] {
  const gone = stored.copied.filter((known) => !copied.some(({ AccountID }) => AccountID === known.AccountID))
  return [...gone.map((person) => ({ ...person, ...REMOVED })), ...copied.map(({ AccountID, AccountName }, Number) => {
    const ID = stored.copied.find((known) => known.AccountID === AccountID)?.ID
    return { AccountID, AccountName, Number, ...(ID && { ID }) }
  })]
}

async function addressOf(photo: PilePhoto): Promise<string> {
  const [file] = await sendPhotos([photo as Photo], () => undefined).catch((error: unknown) => {
    throw error instanceof UploadRefusal ? new UserError('远端状态异常，无法完成图片上传', { cause: error }) : error
  })
  if (!file) throw new UserError('图片上传失败')
  return file.Address
}

/** The photos of piles stand last. */
export async function sentPhotos(photos: readonly PilePhoto[], stored: readonly FlowImage[]): Promise<FlowImage[]> {
  const own: FlowImage[] = []
  for (const photo of photos.filter(({ PilingAcceptanceID }) => !PilingAcceptanceID)) {
    const FileUrl = photo.ID ? photo.target ?? '' : await addressOf(photo)
    own.push({ FileUrl, Label: photo.label ?? '', ID: photo.ID ?? null, IsDeleted: 0 })
  }
  const ofPiles = photos.filter(({ PilingAcceptanceID }) => PilingAcceptanceID)
    .map(({ target, label }) => ({ FileUrl: target ?? '', Label: label ?? '', IsDeleted: 0 }))
  const gone = stored.filter(({ ID }) => !photos.some((photo) => photo.ID === ID))
  return [...own, ...ofPiles, ...gone.map((image) => ({ ...image, ...REMOVED }))]
}

const sentFiles = ({ groups }: Values) => groups.flatMap(({ list }) => list ?? []).map((file, Number) => ({
  FileItemID: file.FileItemID, FileUrl: file.FileUrl, CreaterName: file.CreaterName, FileName: file.FileName,
  FileSize: file.FileSize, Number, ID: file.ID ?? null, IsDeleted: file.IsDeleted ?? 0,
}) as FileItem)

/** One row for each value. A pile without any, since its type asks for none, has a row all the same: it is declared, too. */
function valueRows({ PilingTypeName, PilingAcceptanceID, PilingApplyDetailID = null, extendObj }: ValuedPile): PilingApplyDetail[] {
  if (!extendObj) return []
  const row = { ItemName: PilingTypeName, PilingAcceptanceID, PilingApplyDetailID }
  const rows = Object.entries(extendObj).map(([ParameterExtID, { name, value }]) =>
    ({ ...row, ParameterExtID, ParameterExtName: name, ParameterExtValue: value }))
  return rows.length ? rows : [{ ...row, ParameterExtID: null, ParameterExtName: null, ParameterExtValue: null }]
}

const countsOf = (groups: readonly PileGroup[], { IncContractID, ContractName }: PilingApplyModel): PilingApplyItem[] =>
  groups.flatMap(({ PilingTypeName: ItemName, ImgCount, PilingRadiusName: ParameterExtName, PilingRadiusID: ParameterExtID }) =>
    (ImgCount ? [{ ItemName, ImgCount, IncContractID, ContractName, ParameterExtName, ParameterExtID }] : []))

export async function declarationBody(values: Values, groups: readonly PileGroup[], Status: number): Promise<PilingApplyBody> {
  const { record } = values
  const ImageList = await sentPhotos(values.photos, values.stored.images)
  const first = ImageList.find(({ IsDeleted }) => !IsDeleted)
  return {
    PilingApplyModel: {
      ...record, JobStartDate: record.JobStartDate && `${record.JobStartDate} 00:00:00`,
      JobEndDate: record.JobEndDate && `${record.JobEndDate} 23:59:59`, ApplyTime: record.ApplyTime.replaceAll('-', '/'), Status,
      HeadImgUrl: first ? first.FileUrl : record.HeadImgUrl,
    },
    PilingApplyItemList: countsOf(groups, record),
    PilingApplyDetailList: groups.flatMap(({ list }) => list.flatMap(valueRows)),
    WorkFlowModel: {
      WorkFlowNodeList: sentNodes(values, true), RtAccountList: sentCopies(values), ImageList, FileItemList: sentFiles(values),
    },
  }
}
