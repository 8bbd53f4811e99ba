/*
 * Registers, edits, reads and searches sealed samples of materials. Both ways of saving pass
 * through `describe`, which checks the request and picks the fields to store, and both need the
 * same right. `performOnce` wraps them, so that a repeated request can replace the sample's
 * content through `describeAgain` instead of adding a second sample. Photos are stored inside the
 * row, and `answered` takes them out again for answers that hold the sample alone.
 */
import { randomUUID } from 'node:crypto'
import {
  canEditSealedSample,
  type MaterialSealing,
  SEALED_SAMPLE_STATUS,
  type SealingFilter,
  type SealingImage,
  type SealingRecord,
  type SealingToSave,
} from '../../src/services/materialSealing/records'
import { timeWithDashes, throwRefusal, type SignedCall } from '../action'
import { projectsOfOrganisation } from '../company/access'
import { filterRows, omitFields } from '../company/lists'
import { describeForeignEdit, currentEditFields } from '../company/edits'
import { performOnce } from '../company/receipts'
import { materialTypeWithSubtypes, materialTypes } from '../dictionaries/materialTypes'
import { defineTable } from '../store/table'

export interface StoredSealing extends MaterialSealing {
  images: SealingImage[]
}

export const materialSealings = defineTable<StoredSealing>('materialSealing', 'MaterialSealingID', {
  project: 'ProjectID',
})

const RIGHT = '800111'

/**
 * The list serves both the check in `describe` and the type `Described`, so a field added here
 * becomes required in both.
 */
const needed = [
  'MaterialName',
  'BrandName',
  'PlaceOrigin',
  'UsePart',
  'FromOrg',
  'MaterialSealTime',
  'MaterialModel',
  'Spec',
] as const

type Described = Pick<
  MaterialSealing,
  (typeof needed)[number] | 'Remark' | 'MaterialTypeID' | 'MaterialTypeName' | 'ImgUrl' | 'Status'
> & { images: SealingImage[] }

/** Checks a sample, and picks the fields that users may set. */
function describe({ store }: SignedCall, wish: SealingToSave): Described {
  const { MaterialSealing: sample, MaterialSealingImagesList } = wish
  const type = store.table(materialTypes).get(sample.MaterialTypeID ?? '') ?? throwRefusal('请选择材料分类')
  // An empty text is refused like a missing one.
  const texts = Object.fromEntries(needed.map((field) => [field, sample[field] || throwRefusal('封样信息不完整')]))
  // A photo that already has an ID keeps it, and only one without gets a new ID. Other fields of
  // the sent photo are dropped.
  const images = MaterialSealingImagesList.filter(({ IsDeleted }) => !IsDeleted).map(
    ({ MaterialSealingImageID = randomUUID(), FileUrl }) => ({ MaterialSealingImageID, FileUrl, IsDeleted: false }),
  )
  // The first remaining photo becomes the cover, so deleting the first of two photos makes the
  // second one the cover. The status is set here whatever the request says, so saving a sample
  // also approves it.
  return {
    ...(texts as Record<(typeof needed)[number], string>),
    Remark: sample.Remark ?? null,
    MaterialTypeID: type.MaterialTypeID,
    MaterialTypeName: type.MaterialTypeName,
    images,
    ImgUrl: images[0]?.FileUrl ?? throwRefusal('至少需要一张照片'),
    Status: SEALED_SAMPLE_STATUS.APPROVED,
  }
}

/** Returns a function that replaces the content of a stored sample by that of the request. */
const describeAgain = (call: SignedCall, wish: SealingToSave) => (id: string) => {
  // `describe` runs before `update` is called, so a refused request leaves the stored sample as it
  // was.
  call.store.table(materialSealings).update(id, { ...describe(call, wish), ...currentEditFields(call) })
}

export function registerSealedSample(call: SignedCall, wish: SealingToSave): string {
  call.asker.requireRight(RIGHT)
  return performOnce(
    call,
    'register sample',
    () => {
      // Searching only the projects of the asker's organisation refuses unknown projects and those
      // of others with the same text.
      const project =
        projectsOfOrganisation(call.store, call.asker.organisation).find(
          ({ ProID }) => ProID === wish.MaterialSealing.ProjectID,
        ) ?? throwRefusal('您不在此项目中')
      const MaterialSealingID = randomUUID()
      // The fields after `describe` come from the project, the asker and the clock, not from the
      // request.
      call.store.table(materialSealings).put({
        ...describe(call, wish),
        MaterialSealingID,
        ProjectID: project.ProID,
        ProName: project.ProName,
        ProOrgID: project.OrgID,
        CreaterOrgID: call.asker.organisation.id,
        IsDeleted: false,
        CreateTime: timeWithDashes(),
      })
      return MaterialSealingID
    },
    {
      // This applies to a repeated request: an edit that `describeForeignEdit` reports is
      // described to the asker.
      describeLaterStep: (id, hasChanged) =>
        hasChanged && describeForeignEdit(call, call.store.table(materialSealings).get(id)!),
      correct: describeAgain(call, wish),
    },
  )
}

export function updateSealedSample(call: SignedCall, wish: SealingToSave): string {
  call.asker.requireRight(RIGHT)
  const id = wish.MaterialSealing.MaterialSealingID ?? ''
  // The checks of owner and status belong to the first save only. That save approves the sample,
  // so a repetition that had to pass the status check again could be refused because of its own
  // first attempt.
  return performOnce(
    call,
    `edit sample ${id}`,
    () => {
      const sample = call.store.table(materialSealings).get(id) ?? throwRefusal('该封样不存在')
      // Checked before `canEditSealedSample`, so that users of another organisation get the more
      // precise refusal.
      if (sample.CreaterOrgID !== call.asker.organisation.id) throwRefusal('只能修改本单位的封样')
      if (!canEditSealedSample(sample, call.asker.organisation.id)) throwRefusal('该封样已提交，不能修改')
      describeAgain(call, wish)(id)
      return id
    },
    { correct: describeAgain(call, wish) },
  )
}

const answered = (sample: StoredSealing): MaterialSealing => omitFields(sample, 'images')

export function readSealedSample({ store }: SignedCall, id: string): SealingRecord {
  const sample = store.table(materialSealings).get(id) ?? throwRefusal('该封样不存在')
  return { MaterialSealing: answered(sample), MaterialSealingImagesList: sample.images }
}

export function findSealedSamples({ store }: SignedCall, wish: SealingFilter | null): MaterialSealing[] {
  // The keyword and the class need their own matching. The remaining fields go to `filterRows`
  // unchanged.
  const { KeyWord, MaterialTypeID, ...equal } = wish ?? {}
  const classes = MaterialTypeID ? materialTypeWithSubtypes(store, MaterialTypeID) : null
  // The keyword may occur in the name, the brand or the model: "B06" finds a block by its model. A
  // null keyword becomes an empty text, which every text includes.
  const isMeant = ({ MaterialName, BrandName, MaterialModel, MaterialTypeID: id }: StoredSealing) =>
    [MaterialName, BrandName, MaterialModel].some((text) => text.includes(KeyWord ?? '')) &&
    (!classes || classes.has(id))
  return filterRows(store.table(materialSealings).all().filter(isMeant), equal).map(answered)
}
