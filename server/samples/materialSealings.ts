import { SAMPLE_STATUS } from '../../src/services/materialSealing/records'
import { sampleId } from '../company/records'
import { materialTypes } from '../dictionaries/materialTypes'
import { type PhotoSubject, sitePhoto } from '../drawings/photos'
import type { Store } from '../store/store'
import { dashTime } from '../times'
import { materialSealings } from '../work/materialSealings'
import { DAY, type Site, sitesOf } from './parts/sites'

const { DRAFT, IN_APPROVAL, APPROVED, VOID } = SAMPLE_STATUS

interface Story {
  type: string
  name: string
  brand: string
  model: string
  spec: string
  origin: string
  part: string
  status?: number
}

const stories: Story[] = [
  { type: '螺纹钢', name: 'HRB400E 螺纹钢', brand: '江锋', model: 'Φ16', spec: '9 m 定尺，屈服强度 ≥ 400 MPa', origin: '江苏张家港', part: '地下室及主体结构' },
  { type: '防水卷材', name: 'SBS 改性沥青防水卷材', brand: '雨屏', model: 'PYG-3.0', spec: 'II 型，聚酯胎，3 mm 厚', origin: '江苏徐州', part: '地下室外墙、屋面', status: DRAFT },
  { type: '加气混凝土砌块', name: '蒸压加气混凝土砌块', brand: '良砌', model: 'A3.5 B06', spec: '600 × 240 × 200 mm', origin: '浙江湖州', part: '二次结构墙体' },
  { type: '断桥铝合金窗', name: '断桥铝合金平开窗', brand: '恒棂', model: '65 系列', spec: '5+12A+5 中空玻璃，型材壁厚 1.8 mm', origin: '广东佛山', part: '外窗', status: IN_APPROVAL },
  { type: '瓷砖', name: '抛釉砖', brand: '陶岭', model: 'CT8209', spec: '800 × 800 mm，吸水率 ≤ 0.5%', origin: '广东东莞', part: '客餐厅地面' },
  { type: 'PPR 给水管', name: 'PPR 给水管', brand: '润流', model: 'S3.2 dn25', spec: '壁厚 3.5 mm，冷热水通用', origin: '浙江临海', part: '户内给水' },
  { type: '电线电缆', name: '铜芯聚氯乙烯绝缘电线', brand: '川缆', model: 'BV 2.5', spec: '2.5 mm²，100 m/卷', origin: '江苏宜兴', part: '户内照明、插座回路', status: VOID },
]

const photos: PhotoSubject[] = ['rebar', 'mended', 'opening']

function addSample(store: Store, site: Site, story: Story, number: number) {
  const { ProID: ProjectID, ProName, OrgID: ProOrgID } = site.project
  const [builder] = site.builders
  const [type] = store.table(materialTypes).where({ MaterialTypeName: story.type })
  if (!builder || !type) return
  const MaterialSealingID = sampleId(`sealed ${ProjectID} ${number}`)
  const time = Date.now() - (3 + number * 5) * DAY
  const images = photos.slice(0, 1 + (number % 3)).map((subject, index) => ({
    MaterialSealingImageID: sampleId(`${MaterialSealingID} photo ${index}`), FileUrl: sitePhoto(subject, 40 + number + index),
    IsDeleted: false,
  }))
  store.table(materialSealings).put({
    MaterialSealingID, ProjectID, ProName, ProOrgID, MaterialTypeID: type.MaterialTypeID,
    MaterialTypeName: type.MaterialTypeName, MaterialName: story.name, BrandName: story.brand, PlaceOrigin: story.origin,
    UsePart: story.part, FromOrg: builder.OrgName, MaterialSealTime: dashTime(time).slice(0, 10),
    MaterialModel: story.model, Spec: story.spec, Remark: null, Status: story.status ?? APPROVED, images,
    ImgUrl: images[0]!.FileUrl, CreaterOrgID: builder.OrgID, IsDeleted: false, CreateTime: dashTime(time),
  })
}

export function fill(store: Store): void {
  for (const site of sitesOf(store)) stories.forEach((story, number) => addSample(store, site, story, number))
}

export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  for (let number = stories.length; number < 5000; number++) {
    const story = stories[number % stories.length]!
    addSample(store, site!, { ...story, model: `${story.model} ${number}` }, number)
  }
}
