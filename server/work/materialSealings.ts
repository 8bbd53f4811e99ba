import { randomUUID } from 'node:crypto'
import {
  canEditSample,
  type MaterialSealing,
  SAMPLE_STATUS,
  type SealingFilter,
  type SealingImage,
  type SealingRecord,
  type SentSealing,
} from '../../src/services/materialSealing/records'
import { dashTime, refuse, type SignedCall } from '../action'
import { projectsOf } from '../company/access'
import { filtered, without } from '../company/lists'
import { editedByOther, editNow } from '../company/edits'
import { once } from '../company/receipts'
import { classesBelow, materialTypes } from '../dictionaries/materialTypes'
import { defineTable } from '../store/table'

export interface StoredSealing extends MaterialSealing {
  images: SealingImage[]
}

export const materialSealings = defineTable<StoredSealing>('materialSealing', 'MaterialSealingID', {
  project: 'ProjectID',
})

const RIGHT = '800111'

/** What the form needs, in its order. */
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

/** What people say of the sample; everything else is known here. */
function describe({ store }: SignedCall, wish: SentSealing): Described {
  const { MaterialSealing: sent, MaterialSealingImagesList } = wish
  const type = store.table(materialTypes).get(sent.MaterialTypeID ?? '') ?? refuse('请选择材料分类')
  const texts = Object.fromEntries(needed.map((field) => [field, sent[field] || refuse('封样信息不完整')]))
  const images = MaterialSealingImagesList.filter(({ IsDeleted }) => !IsDeleted).map(
    ({ MaterialSealingImageID = randomUUID(), FileUrl }) => ({ MaterialSealingImageID, FileUrl, IsDeleted: false }),
  )
  return {
    ...(texts as Record<(typeof needed)[number], string>),
    Remark: sent.Remark ?? null,
    MaterialTypeID: type.MaterialTypeID,
    MaterialTypeName: type.MaterialTypeName,
    images,
    ImgUrl: images[0]?.FileUrl ?? refuse('至少需要一张照片'),
    Status: SAMPLE_STATUS.APPROVED,
  }
}

/** Whoever got no answer may have gone on writing: what he sent last holds. */
const describeAgain = (call: SignedCall, wish: SentSealing) => (id: string) => {
  call.store.table(materialSealings).update(id, { ...describe(call, wish), ...editNow(call) })
}

export function register(call: SignedCall, wish: SentSealing): string {
  call.asker.need(RIGHT)
  return once(
    call,
    'register sample',
    () => {
      const project =
        projectsOf(call.store, call.asker.organisation).find(({ ProID }) => ProID === wish.MaterialSealing.ProjectID) ??
        refuse('您不在此项目中')
      const MaterialSealingID = randomUUID()
      call.store.table(materialSealings).put({
        ...describe(call, wish),
        MaterialSealingID,
        ProjectID: project.ProID,
        ProName: project.ProName,
        ProOrgID: project.OrgID,
        CreaterOrgID: call.asker.organisation.id,
        IsDeleted: false,
        CreateTime: dashTime(),
      })
      return MaterialSealingID
    },
    {
      since: (id, hasChanged) => hasChanged && editedByOther(call, call.store.table(materialSealings).get(id)!),
      correct: describeAgain(call, wish),
    },
  )
}

export function edit(call: SignedCall, wish: SentSealing): string {
  call.asker.need(RIGHT)
  const id = wish.MaterialSealing.MaterialSealingID ?? ''
  return once(
    call,
    `edit sample ${id}`,
    () => {
      const known = call.store.table(materialSealings).get(id) ?? refuse('该封样不存在')
      if (known.CreaterOrgID !== call.asker.organisation.id) refuse('只能修改本单位的封样')
      if (!canEditSample(known, call.asker.organisation.id)) refuse('该封样已提交，不能修改')
      describeAgain(call, wish)(id)
      return id
    },
    { correct: describeAgain(call, wish) },
  )
}

const answered = (sample: StoredSealing): MaterialSealing => without(sample, 'images')

export function readSample({ store }: SignedCall, id: string): SealingRecord {
  const sample = store.table(materialSealings).get(id) ?? refuse('该封样不存在')
  return { MaterialSealing: answered(sample), MaterialSealingImagesList: sample.images }
}

export function findSamples({ store }: SignedCall, wish: SealingFilter | null): MaterialSealing[] {
  const { KeyWord, MaterialTypeID, ...equal } = wish ?? {}
  const classes = MaterialTypeID ? classesBelow(store, MaterialTypeID) : null
  const isMeant = ({ MaterialName, BrandName, MaterialModel, MaterialTypeID: id }: StoredSealing) =>
    [MaterialName, BrandName, MaterialModel].some((text) => text.includes(KeyWord ?? '')) &&
    (!classes || classes.has(id))
  return filtered(store.table(materialSealings).all().filter(isMeant), equal).map(answered)
}
