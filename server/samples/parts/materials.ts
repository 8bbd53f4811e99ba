import type { MaterialType } from '../../../src/services/materialAcceptance/classes'
import type { MaterialTrack } from '../../../src/services/materialAcceptance/records'
import { sampleId, NO_ID } from '../../company/records'
import { sampleMaterialTexts, type SampleMaterialText } from '../../dictionaries/materials'
import { materialTypes } from '../../dictionaries/materialTypes'
import { sitePhotoAddress } from '../../drawings/photos'
import type { Store } from '../../store/store'
import { DAY, timeWithDashes } from '../../times'
import {
  type MaterialAcceptance,
  materialAcceptances,
  createMaterialAcceptanceName,
} from '../../work/materialAcceptances'
import { type Person, type Site } from './sites'

/** A material type for which there are sample materials. */
export type MaterialClass = Pick<MaterialType, 'MaterialTypeID' | 'MaterialTypeName'> & { texts: SampleMaterialText[] }

export const materialClasses = (store: Store): MaterialClass[] =>
  store
    .table(materialTypes)
    .all()
    .flatMap(({ MaterialTypeID, MaterialTypeName }) => {
      const texts = sampleMaterialTexts[MaterialTypeName]
      return texts ? [{ MaterialTypeID, MaterialTypeName, texts }] : []
    })

export interface TakenStep {
  kind: number
  by: Person
  time: number
  note?: string
  photo?: number
}

interface Delivery {
  key: string
  site: Site
  time: number
  material: MaterialClass
  recipient: Person
  supervisor: Person | null
  acceptor: Person | null
  steps: TakenStep[]
  /** Fields that differ from those of a new application. */
  fields?: Partial<MaterialAcceptance>
}

function trackOf(MaterialAcceptanceID: string, { kind, by, time, note, photo }: TakenStep): MaterialTrack {
  return {
    TrackingModel: {
      MaterialAcceptanceID,
      CreaterID: by.ID,
      CreaterName: by.UserName,
      CompanyLevelOrgName: by.OrgName,
      CreateTime: timeWithDashes(time),
      MaterialAcceptanceType: kind,
      Content: note ?? '',
    },
    ImageList: photo === undefined ? [] : [0, 1].map((next) => ({ FileUrl: sitePhotoAddress('rebar', photo + next) })),
  }
}

export function addDelivery(store: Store, delivery: Delivery) {
  const {
    key,
    site: { project },
    time,
    material,
    recipient,
    supervisor,
    acceptor,
    steps,
    fields,
  } = delivery
  const MaterialAcceptanceID = sampleId(key)
  const ItemList = material.texts.map((line, index) => ({
    MaterialAcceptanceItemID: sampleId(`${key} line ${index}`),
    MaterialName: line.name,
    BrandName: line.brand,
    MaterialAcceptanceItemModel: line.model,
    Spec: line.spec,
    UnitName: line.unit,
    EntryNumber: line.quantity,
    ReceiptNumber: steps.length ? line.quantity : null,
    IsDeleted: false,
  }))
  const { MaterialTypeID, MaterialTypeName } = material
  const record = {
    MaterialAcceptanceID,
    ProjectID: project.ProID,
    ProName: project.ProName,
    MaterialTypeID,
    MaterialTypeName,
    UsePart: null,
    SupplyCategoryType: 2,
    PlanDate: timeWithDashes(time + DAY).slice(0, 10),
    CcAccountStr: '',
    CcAccountNameStr: '',
    DeliveryNoteID: NO_ID,
    CreateTime: timeWithDashes(time),
    CreaterID: recipient.ID,
    IsDeleted: false,
    ContractorsID: sampleId(`contractor ${project.ProID} ${recipient.OrgID}`),
    ContractorsName: recipient.OrgName,
    RecipientID: recipient.ID,
    RecipientName: recipient.UserName,
    RecipientOrgID: recipient.OrgID,
    SupervisorID: supervisor?.ID ?? NO_ID,
    SupervisorName: supervisor?.UserName ?? null,
    SupervisorOrgID: supervisor?.OrgID ?? NO_ID,
    ConstructionID: acceptor?.ID ?? NO_ID,
    ConstructionName: acceptor?.UserName ?? null,
    ConstructionOrgID: acceptor?.OrgID ?? NO_ID,
    Status: 1,
    IsAcceptance: true,
    IsInspection: false,
    InspectionStatus: null,
    IsPullSuccess: 0,
    AcceptanceTime: null,
    Supply: 1,
    ItemList,
    TrackList: steps.map((step) => trackOf(MaterialAcceptanceID, step)),
    ...fields,
  }
  return store.table(materialAcceptances).put({ ...record, AcceptanceName: createMaterialAcceptanceName(record) })
}
