import type { GridPhoto, RequestedPhotoGroup } from '@/native/photos/gridPhotos'
import type { Project } from '@/services/projects'
import { createLocalRecordStore } from '@/sync/localRecords'
import type { NewPilePosition, PileType } from './records'

export interface PileFields {
  PilingNo: string | null
  PilingTypeID: string | null
  PilingTypeName: string | null
  PilingRadiusID: string | null
  PilingRadiusName: string | null
  PileMachineNo: string | null
  Remark: string | null
}

/** The chosen pile type. `example` holds its example pictures for the photo grid. */
export type ChosenPileType = Partial<PileType> & { example?: { thumb: string; path: string }[] }

/** The values of the pile form. */
export interface PileFormValues {
  form: PileFields
  /** Photos by photo type. If the pile type asks for no certain photos, they are in `imgList`. */
  imgTree: RequestedPhotoGroup[]
  imgList: GridPhoto[]
  pileTypeObj: ChosenPileType
  project: Project | null
  /** Drawing and contract of the pile, and its position on the drawing. */
  sessionData: NewPilePosition | null
}

export interface PileDraft extends PileFormValues {
  /** Key in the session storage under which the drawing page has put the pile's position. */
  session: string
  ProjectID: string
  /** When the form was first saved or sent, in ms. */
  saveLocalTime: number
}

export const pileDrafts = createLocalRecordStore<PileDraft>('t_local_pile_foundation', {
  photos: ({ imgList, imgTree }) => [...imgList, ...imgTree.flatMap(({ imgs }) => imgs)],
  // Photos taken before the photo types were known: the form no longer shows them.
  unshown: ({ imgTree, imgList }) => (imgTree.length ? imgList : []),
})
