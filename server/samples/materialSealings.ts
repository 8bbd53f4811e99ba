import { SEALED_SAMPLE_STATUS } from '../../src/services/materialSealing/records'
import { sampleId } from '../company/records'
import { type PhotoSubject, sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, timeWithDashes } from '../times'
import { materialSealings } from '../work/materialSealings'
import { type MaterialClass, materialClasses } from './parts/materials'
import { type Site, sitesOf } from './parts/sites'

const { DRAFT, IN_APPROVAL, APPROVED, VOID } = SEALED_SAMPLE_STATUS

/** The states of ten consecutive samples. All further samples repeat them. */
const statuses = [APPROVED, DRAFT, APPROVED, APPROVED, IN_APPROVAL, APPROVED, APPROVED, VOID, APPROVED, APPROVED]
const parts = ['地下室及主体结构', '二次结构墙体', '屋面、地下室外墙', '户内', '公共区域']
const photos: PhotoSubject[] = ['rebar', 'mended', 'opening']

function addSample(store: Store, site: Site, material: MaterialClass, number: number) {
  const { ProID: ProjectID, ProName, OrgID: ProOrgID } = site.project
  const { MaterialTypeID, MaterialTypeName, texts } = material
  const text = texts[number % texts.length]!
  const [builder] = site.builders
  const time = Date.now() - (3 + number * 5) * DAY
  const images = photos.slice(0, 1 + (number % 3)).map((subject, index) => ({
    MaterialSealingImageID: sampleId(`sealed ${ProjectID} ${number} photo ${index}`),
    FileUrl: sitePhotoAddress(subject, 40 + (number % 20) + index),
    IsDeleted: false,
  }))
  if (!builder) return
  store.table(materialSealings).put({
    MaterialSealingID: sampleId(`sealed ${ProjectID} ${number}`),
    ProjectID,
    ProName,
    ProOrgID,
    MaterialTypeID,
    MaterialTypeName,
    MaterialName: text.name,
    BrandName: text.brand,
    MaterialModel: text.model,
    Spec: text.spec,
    PlaceOrigin: '浙江湖州',
    UsePart: parts[number % parts.length]!,
    FromOrg: builder.OrgName,
    MaterialSealTime: timeWithDashes(time).slice(0, 10),
    Remark: null,
    Status: statuses[number % statuses.length]!,
    images,
    ImgUrl: images[0]!.FileUrl,
    CreaterOrgID: builder.OrgID,
    IsDeleted: false,
    CreateTime: timeWithDashes(time),
  })
}

export function fill(store: Store): void {
  const classes = materialClasses(store)
  for (const site of sitesOf(store)) classes.forEach((material, number) => addSample(store, site, material, number))
}

export function fillMany(store: Store): void {
  const classes = materialClasses(store)
  const [site] = sitesOf(store)
  for (let number = classes.length; number < 5000; number++)
    addSample(store, site!, classes[number % classes.length]!, number)
}
