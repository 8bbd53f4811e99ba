import type { GridPhoto, PhotoGroup } from '@/native/photos/gridPhotos'
import type { Project } from '@/services/projects'
import { localRecords } from '@/sync/localRecords'
import type { PileHandOver, PileType } from './records'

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

export const pileDrafts = localRecords<PileDraft>('t_local_pile_foundation', {
  photos: ({ imgList, imgTree }) => [...imgList, ...imgTree.flatMap(({ imgs }) => imgs)],
  // From before the types were known.
  unshown: ({ imgTree, imgList }) => (imgTree.length ? imgList : []),
})
