import { signedInUser } from '@/app/permissions'
import { action, type Page, paged } from '@/app/request/actions'
import { inOneForm } from '@/utils/oneForm'
import type { PlanPlace } from '@/utils/planPlaces'
import { GetParameterList } from '../baseData'
import { GetParameterSettingsExt } from '../dictionaries'
import {
  type DrawingWish,
  PILE_DRAWING,
  type PileDrawing,
  type PileMark,
  type PileRecord,
  type PileType,
  type PilingAcceptanceImg,
  type SentPile,
} from './records'

export * from './records'

const photosOf = action<{ PilingAcceptanceID: string }, PilingAcceptanceImg[] | null>('PilingAcceptanceImgList')

export const PilingAcceptanceImgList = async (PilingAcceptanceID: string) =>
  (await photosOf({ PilingAcceptanceID })) ?? []

const getDrawings = paged<DrawingWish, PileDrawing>('GetPageByOrgType')

const drawingsOf = (wish: Omit<DrawingWish, 'PicType' | 'IsDeleted'>, page: Page) =>
  getDrawings({ PicType: PILE_DRAWING, IsDeleted: 0, ...wish }, page, signedInUser()?.OrgModel.OrgType)

/**
 * The drawing with this id, or null if it doesn't belong to the project. Without an id: the project's first drawing.
 */
export const findPileDrawing = async (ProID: string, ProjectPicID: string | null) =>
  (await drawingsOf({ ProID, ProjectPicID }, { PageNumber: 1, PageSize: 1 })).Items[0] ?? null

/** The oldest 100 drawings of a project. */
export const pileDrawings = async (ProID: string) =>
  (await drawingsOf({ ProID, PicName: null, Orderby: 'CreateTime asc' }, { PageNumber: 1, PageSize: 100 })).Items

const marksOf = action<{ ProjectPicID: string; IsDeleted: false }, PileMark[] | null>(
  'PilingAcceptanceGetProjectPicTagJsonList2',
)

function placeOf(text: string): Partial<PlanPlace> {
  try {
    const { left, top } = JSON.parse(text) as PlanPlace
    return Number.isFinite(left) && Number.isFinite(top) ? { left, top } : {}
  } catch {
    return {}
  }
}

/** The piles on a drawing. A pile whose position can't be read has no `left` and `top`. */
export const pileMarks = async (ProjectPicID: string) =>
  ((await marksOf({ ProjectPicID, IsDeleted: false })) ?? []).map(({ Key, Status, Value }) => ({
    Key,
    Status,
    ...placeOf(Value),
  }))

export async function pileTypes(): Promise<PileType[]> {
  const [row] = await GetParameterList({ Code: 'K' })
  const types = inOneForm(JSON.parse(row?.Value || '[]') as PileType[] | null)
  return Array.isArray(types) ? types : []
}

const entriesOf = (ItemName: string) => (ParameterValueID: string) =>
  GetParameterSettingsExt({ ParameterValueID, OrderBy: 'Number asc', ItemName })

export const pilePhotoTypes = entriesOf('照片类型')
export const pileDiameters = entriesOf('桩径')

export const PilingAcceptanceCreate = action<SentPile>('PilingAcceptanceCreate')
export const GetPilingAcceptanceResponseModel = action<string, PileRecord>('GetPilingAcceptanceResponseModel')
export const PilingAcceptanceDelete = action<string>('PilingAcceptanceDelete')
