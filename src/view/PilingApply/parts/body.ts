import {
  copyRecipientsWithStoredIds,
  type DocumentPhoto,
  type DocumentValues,
  attachmentsNumberedFromZero,
  approversToSend,
} from '@/components/approval'
import { NoFileInResponse, UploadRefusal } from '@/app/objectStorage/failure'
import type { PilingApplyBody, PilingApplyDetail, PilingApplyItem, PilingApplyModel } from '@/services/pilingApply'
import type { ApprovalImage } from '@/services/workflow'
import { type PhotoToSend, sendPhotos } from '@/sync/photos'
import { UserError } from '@/utils/userError'
import type { PileGroup, ValuedPile } from './groups'

type Values = DocumentValues<PilingApplyModel>

/** A photo of a declaration. If it comes from a pile, it has a `PilingAcceptanceID`. */
export interface PileDeclarationPhoto extends DocumentPhoto {
  PilingAcceptanceID?: string
  PilingAcceptanceImgID?: string
}

const REMOVED = { IsDeleted: 1 }

async function addressOf(photo: PileDeclarationPhoto): Promise<string> {
  const [file] = await sendPhotos([photo as PhotoToSend], () => undefined).catch((error: unknown) => {
    if (error instanceof UploadRefusal) throw new UserError('远端状态异常，无法完成图片上传', { cause: error })
    throw error instanceof NoFileInResponse ? new UserError('图片上传失败', { cause: error }) : error
  })
  return file!.Address
}

/**
 * Uploads new photos. Returns the declaration's own photos, then those of its piles, then removed photos marked as
 * deleted.
 */
export async function uploadPileDeclarationPhotos(
  photos: readonly PileDeclarationPhoto[],
  stored: readonly ApprovalImage[],
): Promise<ApprovalImage[]> {
  const own: ApprovalImage[] = []
  for (const photo of photos.filter(({ PilingAcceptanceID }) => !PilingAcceptanceID)) {
    const FileUrl = photo.ID ? (photo.target ?? '') : await addressOf(photo)
    own.push({ FileUrl, Label: photo.label ?? '', ID: photo.ID ?? null, IsDeleted: 0 })
  }
  const ofPiles = photos
    .filter(({ PilingAcceptanceID }) => PilingAcceptanceID)
    .map(({ target, label }) => ({ FileUrl: target ?? '', Label: label ?? '', IsDeleted: 0 }))
  const gone = stored.filter(({ ID }) => !photos.some((photo) => photo.ID === ID))
  return [...own, ...ofPiles, ...gone.map((image) => ({ ...image, ...REMOVED }))]
}

/**
 * Returns one row for each filled-in value of a pile. A pile type without fields gives one empty row, so that the pile
 * is declared, too.
 */
function valueRows({
  PilingTypeName,
  PilingAcceptanceID,
  PilingApplyDetailID = null,
  extendObj,
}: ValuedPile): PilingApplyDetail[] {
  if (!extendObj) return []
  const row = { ItemName: PilingTypeName, PilingAcceptanceID, PilingApplyDetailID }
  const rows = Object.entries(extendObj).map(([ParameterExtID, { name, value }]) => ({
    ...row,
    ParameterExtID,
    ParameterExtName: name,
    ParameterExtValue: value,
  }))
  return rows.length ? rows : [{ ...row, ParameterExtID: null, ParameterExtName: null, ParameterExtValue: null }]
}

const countsOf = (groups: readonly PileGroup[], { IncContractID, ContractName }: PilingApplyModel): PilingApplyItem[] =>
  groups.flatMap(
    ({ PilingTypeName: ItemName, ImgCount, PilingRadiusName: ParameterExtName, PilingRadiusID: ParameterExtID }) =>
      ImgCount ? [{ ItemName, ImgCount, IncContractID, ContractName, ParameterExtName, ParameterExtID }] : [],
  )

export async function preparePileDeclarationBody(
  values: Values,
  groups: readonly PileGroup[],
  Status: number,
): Promise<PilingApplyBody> {
  const { record } = values
  const ImageList = await uploadPileDeclarationPhotos(values.photos, values.stored.images)
  const first = ImageList.find(({ IsDeleted }) => !IsDeleted)
  return {
    PilingApplyModel: {
      ...record,
      JobStartDate: record.JobStartDate && `${record.JobStartDate} 00:00:00`,
      JobEndDate: record.JobEndDate && `${record.JobEndDate} 23:59:59`,
      ApplyTime: record.ApplyTime.replaceAll('-', '/'),
      Status,
      HeadImgUrl: first ? first.FileUrl : record.HeadImgUrl,
    },
    PilingApplyItemList: countsOf(groups, record),
    PilingApplyDetailList: groups.flatMap(({ list }) => list.flatMap(valueRows)),
    WorkFlowModel: {
      WorkFlowNodeList: approversToSend(values, true),
      RtAccountList: copyRecipientsWithStoredIds(values),
      ImageList,
      FileItemList: attachmentsNumberedFromZero(values),
    },
  }
}
