import { sampleId } from '../company/records'
import { sitePhotoAddress } from '../drawings/photos'
import { sitePlanAddress } from '../drawings/plans'
import type { Store } from '../store/store'
import { MINUTE, DAY, timeWithSlashes, startOfDay } from '../times'
import { incContracts, type StoredContract } from '../work/contracts'
import { pileDrawings, piles, type StoredPileDrawing, type StoredPile } from '../work/piles'
import { entryOf, fillPileTypes, pileTypes } from './parts/pileTypes'
import { byMobile, type Person, type Site, sitesOf } from './parts/sites'

/** The number of pile drawings of two projects: none, and more than a list shows at once. */
const drawingCounts: Record<string, number> = { 云栖华府: 0, 湖畔中心: 130 }
const FEW = 3

/** How long ago each pile was accepted, in ms: most of them weeks ago, the last six today. */
const ages = [
  ...Array.from({ length: 78 }, (_, place) => (75 - place * 0.8) * DAY),
  ...[10, 9, 8, 5, 4, 3].map((days) => days * DAY),
  ...[60, 50, 40, 30, 20, 10].map((minutes) => minutes * MINUTE),
]

function addDrawings(
  store: Store,
  { IncContractID, ContractName, ProID }: StoredContract,
  count: number,
): StoredPileDrawing[] {
  return Array.from({ length: count }, (_, index) =>
    store.table(pileDrawings).put({
      ProjectPicID: sampleId(`pile drawing ${IncContractID} ${index}`),
      PicName: `二期${index + 1}#楼桩位平面图`,
      PicUrl: sitePlanAddress(5 + (index % 3)),
      IncContractID,
      ContractName,
      ProID,
      CreateTime: timeWithSlashes(Date.now() - (200 - index) * DAY),
    }),
  )
}

function photosOf(PilingAcceptanceID: string, type: number, place: number): StoredPile['photos'] {
  const kinds = pileTypes
    .find(({ id }) => id === type)!
    .photos?.filter(([, , must]) => must)
    .map(([name]) => name) ?? ['']
  return kinds.map((kind, Number) => ({
    PilingAcceptanceImgID: sampleId(`photo ${PilingAcceptanceID} ${Number}`),
    PilingAcceptanceID,
    PicUrl: sitePhotoAddress('rebar', 100 + place * 2 + Number),
    Number,
    ...(kind && { ParameterExtID: entryOf(type, '照片类型', kind) }),
  }))
}

interface Where {
  drawing: StoredPileDrawing
  site: Site
  who: Person
}

/** Adds an accepted pile. On the drawing, the piles stand in rows of `rowLength`. */
export function addPile(
  store: Store,
  { drawing, site, who }: Where,
  place: number,
  time: number,
  type = pileTypes[place % pileTypes.length]!,
  rowLength = 10,
) {
  const { ProjectPicID, PicUrl, PicName, IncContractID, ContractName } = drawing
  const PilingAcceptanceID = sampleId(`pile ${ProjectPicID} ${place}`)
  const diameter = type.diameters[Math.floor(place / pileTypes.length) % type.diameters.length]!
  const step = 84 / rowLength
  const photos = photosOf(PilingAcceptanceID, type.id, place)
  return store.table(piles).put({
    PilingAcceptanceID,
    ProjectID: site.project.ProID,
    ProjectName: site.project.ProName,
    ProjectPicID,
    PicUrl,
    PicName,
    IncContractID,
    ContractName,
    ProjectPicTagJson: JSON.stringify({
      left: 8 + (place % rowLength) * step,
      top: 10 + (Math.floor(place / rowLength) % rowLength) * step,
    }),
    PilingNo: `Z${String(place + 1).padStart(3, '0')}`,
    PilingTypeID: String(type.id),
    PilingTypeName: type.type,
    PilingRadiusID: entryOf(type.id, '桩径', diameter),
    PilingRadiusName: diameter,
    PileMachineNo: `ZJ-0${1 + (place % 4)}`,
    Remark: place % 7 ? '' : '入岩深度已复核',
    HeadImgUrl: photos[0]!.PicUrl,
    ApplyTime: timeWithSlashes(time),
    Creater: who.UserName,
    CreaterID: who.ID,
    CreateTime: timeWithSlashes(time),
    photos,
  })
}

const contractsOf = (store: Store, { project: { ProID } }: Site) =>
  store.table(incContracts).where({ ProID, IsPiling: true })
const firmOf = ({ builders }: Site, { PartyBID }: StoredContract) => builders.filter(({ OrgID }) => OrgID === PartyBID)

export function fill(store: Store): void {
  fillPileTypes(store)
  const now = Date.now()
  for (const site of sitesOf(store)) {
    for (const contract of contractsOf(store, site)) {
      const drawings = addDrawings(store, contract, drawingCounts[site.project.ProName] ?? FEW)
      if (!drawings.length) store.table(incContracts).update(contract.IncContractID, { HavePilingImg: false })
      const people = firmOf(site, contract)
      const builder = byMobile(store, people, '13800000003')
      if (!drawings.length || !builder) continue
      ages.forEach((age, place) => {
        const who = place % 3 ? builder : people[place % people.length]!
        const time = age < DAY ? Math.max(now - age, startOfDay(now)) : now - age
        addPile(store, { drawing: drawings[place % FEW]!, site, who }, place, time)
      })
    }
  }
}

/** Adds 3,000 piles to one drawing, a hundred for each day. Each has ten values to fill in. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  const [contract] = contractsOf(store, site!)
  const [who] = firmOf(site!, contract!)
  const [drawing] = store.table(pileDrawings).where({ IncContractID: contract!.IncContractID })
  for (let place = 1000; place < 4000; place++) {
    addPile(
      store,
      { drawing: drawing!, site: site!, who: who! },
      place,
      Date.now() - (140 - place / 100) * DAY,
      pileTypes[1],
      60,
    )
  }
}
