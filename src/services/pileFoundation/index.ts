import { signedInUser } from '@/app/permissions'
import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { normalizeServerValues } from '@/utils/oneForm'
import type { PlanPlace } from '@/utils/planPlaces'
import { GetParameterList, type Parameter } from '../baseData'
import { GetParameterSettingsExt } from '../dictionaries'
import { readFromServerOrPhone } from '../lastAnswers'
import {
  type DrawingFilter,
  PILE_DRAWING_TYPE,
  type PileDrawing,
  type PileMark,
  type PileRecord,
  type PileType,
  type PilingAcceptanceImg,
  type PileToSave,
} from './records'

export * from './records'

const photosOf = serverAction<{ PilingAcceptanceID: string }, PilingAcceptanceImg[] | null>('PilingAcceptanceImgList')

export const PilingAcceptanceImgList = async (PilingAcceptanceID: string) =>
  (await photosOf({ PilingAcceptanceID })) ?? []

const getDrawings = pagedAction<DrawingFilter, PileDrawing>('GetPageByOrgType')

const drawingsOf = (wish: Omit<DrawingFilter, 'PicType' | 'IsDeleted'>, page: PagingFields) =>
  getDrawings({ PicType: PILE_DRAWING_TYPE, IsDeleted: 0, ...wish }, page, signedInUser()?.OrgModel.OrgType)

/**
 * The drawing with this id, or null if it doesn't belong to the project. Without an id: the project's first drawing.
 */
export const findPileDrawing = async (ProID: string, ProjectPicID: string | null) =>
  (await drawingsOf({ ProID, ProjectPicID }, { PageNumber: 1, PageSize: 1 })).Items[0] ?? null

/** The oldest 100 drawings of a project. */
export const readPileDrawings = async (ProID: string) =>
  (await drawingsOf({ ProID, PicName: null, Orderby: 'CreateTime asc' }, { PageNumber: 1, PageSize: 100 })).Items

const marksOf = serverAction<{ ProjectPicID: string; IsDeleted: false }, PileMark[] | null>(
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
export const readPileMarks = async (ProjectPicID: string) =>
  ((await marksOf({ ProjectPicID, IsDeleted: false })) ?? []).map(({ Key, Status, Value }) => ({
    Key,
    Status,
    ...placeOf(Value),
  }))

/** The setting that lists all pile types. */
const PILE_TYPES = { Code: 'K' }

/** The setting as the last synchronisation has stored it; null if there is none. */
async function findStoredPileTypes(): Promise<Parameter[] | null> {
  const rows = await DBUtils.sql.select<Parameter>('t_parameter', PILE_TYPES)
  return rows.length ? rows : null
}

export async function readPileTypes(): Promise<PileType[]> {
  const [row] = await readFromServerOrPhone(() => GetParameterList(PILE_TYPES), findStoredPileTypes)
  const types = normalizeServerValues(JSON.parse(row?.Value || '[]') as PileType[] | null)
  return Array.isArray(types) ? types : []
}

const entriesOf = (ItemName: string) => (ParameterValueID: string) =>
  GetParameterSettingsExt({ ParameterValueID, OrderBy: 'Number asc', ItemName })

export const readPilePhotoTypes = entriesOf('照片类型')
export const readPileDiameters = entriesOf('桩径')

export const PilingAcceptanceCreate = serverAction<PileToSave>('PilingAcceptanceCreate')
export const GetPilingAcceptanceResponseModel = serverAction<string, PileRecord>('GetPilingAcceptanceResponseModel')
export const PilingAcceptanceDelete = serverAction<string>('PilingAcceptanceDelete')
