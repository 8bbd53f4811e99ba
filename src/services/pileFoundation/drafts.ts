import { DBUtils } from '@/db'
import { movePhotosToAlbum } from '@/native/photos/album'
import type { GridPhoto, PhotoGroup } from '@/native/photos/gridPhotos'
import { releasePhotos } from '@/native/photos/owners'
import type { Project } from '@/services/projects'
import { Utils } from '@/utils'
import type { PileHandOver, PileType } from './records'

const TABLE = 't_local_pile_foundation'
const KEY = 'saveLocalTime'

export interface PileFields {
  PilingNo: string | null
  PilingTypeID: string | null
  PilingTypeName: string | null
  PilingRadiusID: string | null
  PilingRadiusName: string | null
  PileMachineNo: string | null
  Remark: string | null
}

/** With its example pictures, as the photo grid shows them. */
export type ChosenPileType = Partial<PileType> & { example?: { thumb: string; path: string }[] }

/** A pile as its form holds it. */
export interface PileValues {
  form: PileFields
  /** Photos by the types that the pile type asks for; without such types they stand in `imgList`. */
  imgTree: PhotoGroup[]
  imgList: GridPhoto[]
  pileTypeObj: ChosenPileType
  project: Project | null
  /** Its drawing, contract and place. */
  sessionData: PileHandOver | null
}

export interface PileDraft extends PileValues {
  /** Under which name the drawing has handed over the place. */
  session: string
  ProjectID: string
  /** The time of the first saving, in ms. */
  saveLocalTime: number
}

export const savePileDraft = (draft: PileDraft) => DBUtils.saveRecords(TABLE, KEY, draft)

export async function readPileDraft(saveLocalTime: number): Promise<PileDraft> {
  const [draft] = await DBUtils.sql.select<PileDraft>(TABLE, { saveLocalTime })
  if (!draft) throw new Error(`There is no draft ${saveLocalTime}`)
  return draft
}

export const deletePileDraft = (saveLocalTime: number) => DBUtils.deleteStored(TABLE, { saveLocalTime })

export const countPileDrafts = async (ProjectID: string) => (await DBUtils.sql.select(TABLE, { ProjectID })).length

/** Once they have arrived, and their draft is gone, the phone needs their files no more. */
export async function forgetPilePhotos({ imgTree, imgList }: Pick<PileValues, 'imgTree' | 'imgList'>) {
  try {
    // Those from before the types were known weren't sent.
    if (imgTree.length) await movePhotosToAlbum(imgList)
    await releasePhotos([...imgList, ...imgTree.flatMap(({ imgs }) => imgs)])
  } catch (error) {
    Utils.showErrorTips(error, 'forgetPilePhotos')
  }
}
