import { ACCEPTANCE_STATUS, ACCEPTANCE_TYPE_BY_ROOM } from '../../src/services/processAcceptance/rules'
import { sampleId, NO_ID } from '../company/records'
import { processItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { timeWithSlashes } from '../times'
import { processAcceptances } from '../work/processAcceptances'
import { coverOf, photographed } from './parts/acceptancePhotos'
import { acceptanceModel, hasAcceptance, rowsOf } from './parts/acceptances'
import { roomsInTurn } from './parts/growth'
import { STRUCTURE_ITEMS } from './parts/structure'
import { type Chance, DAY, fillPast, fillSites, laterThan, placeIn, type Site } from './parts/sites'

export function addAcceptance(store: Store, site: Site, time: number, chance: Chance) {
  const { ProID } = site.project
  const items = store
    .table(processItems)
    .all()
    .filter(
      ({ ProcessAcceptanceType, ProcessAcceptanceItemName }) =>
        ProcessAcceptanceType > 0 && !STRUCTURE_ITEMS.some((name) => name === ProcessAcceptanceItemName),
    )
  const item = chance.pick(items)
  const [applicant, acceptor] = [chance.pick(site.builders), chance.pick([...site.supervisors, ...site.engineers])]
  const decided = timeWithSlashes(laterThan(time, (chance.next() < 0.85 ? 1 : 2) * DAY, chance))
  const {
    BuildingUnitName: UnitName = null,
    BuildingUnitID = NO_ID,
    ...room
  } = placeIn(roomsInTurn(site, item.ProcessAcceptanceItemName, time), chance)
  const isByRoom = item.ProcessAcceptanceType === ACCEPTANCE_TYPE_BY_ROOM
  const place = isByRoom ? room : { ...room, RoomID: null, RoomName: null }
  const ProcessAcceptanceID = sampleId(`acceptance ${ProID} ${chance.next()}`)
  if (hasAcceptance(store, item, { ProID, BuildingUnitID, ...place })) return
  const { row, log } = rowsOf(ProcessAcceptanceID)
  const points = photographed(store, {
    ProcessAcceptanceID,
    item,
    person: applicant,
    CreateTime: timeWithSlashes(time),
    photos: 1,
    first: Math.floor(time / DAY) % 12,
  })
  store.table(processAcceptances).put({
    ProcessAcceptanceID,
    ProID,
    ProcessAcceptanceModel: acceptanceModel({
      ProcessAcceptanceID,
      project: site.project,
      item,
      people: [applicant, acceptor],
      Status: ACCEPTANCE_STATUS.PASSED,
      PositionStr: [room.BuildingName, UnitName, isByRoom ? room.RoomName : `${place.FloorName}层`]
        .filter(Boolean)
        .join('-'),
      ImgUrl: coverOf(points),
      declared: timeWithSlashes(time),
      ended: decided,
    }),
    ProcessAcceptanceAaccountList: [{ ...row('acceptor'), AccountID: acceptor.ID, AccountType: 1 }],
    ProcessAcceptanceSiteList: [{ ...row('site'), ...place, BuildingUnitID, UnitName, IsDeleted: false }],
    ProcessAcceptanceSiteLog: [log(1, applicant, timeWithSlashes(time)), log(2, acceptor, decided)],
    ProcessAcceptancePointList: points,
  })
}

/** Adds passed acceptances from the last ten weeks and the two years before. */
export function fill(store: Store): void {
  fillSites(store, (...work) => addAcceptance(store, ...work))
  fillPast(store, (...work) => addAcceptance(store, ...work))
}
