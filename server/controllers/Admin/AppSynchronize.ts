import { action } from '../../action'
import { projectsOf } from '../../company/access'
import { changesOfList, changesOfProjects, type ChangesWish, newsOf, sinceOf } from '../../company/changes'
import {
  accounts,
  buildings,
  buildingUnits,
  contractors,
  floors,
  memberships,
  participants,
  rooms,
  sections,
} from '../../company/records'
import {
  acceptancePoints,
  checkItems,
  commonProblems,
  contractRanges,
  processItems,
  professions,
  projectPics,
} from '../../dictionaries/records'
import { measurements } from '../../work/measuredQuantity'

export const SynchronizeProjectList = action(({ store, asker }) => projectsOf(store, asker.organisation))

export const SynchronizeCheckItemList = changesOfList(checkItems)
export const SynchronizeProblemList = changesOfList(commonProblems)
export const SynchronizeProcessAcceptanceItemList = changesOfList(processItems)
export const SynchronizeAcceptancePointList = changesOfList(acceptancePoints)
export const SynchronizeProfessionList = changesOfList(professions)

export const SynchronizePrimaryContractRangeList = changesOfProjects(sections, 'ProID')
export const SynchronizeContractRangeList = changesOfProjects(contractRanges, 'ProID')
export const SynchronizeBuildingList = changesOfProjects(buildings, 'ProjectID')
export const SynchronizeBuildingUnitList = changesOfProjects(buildingUnits, 'ProjectID')
export const SynchronizeFloorList = changesOfProjects(floors, 'ProjectID')
export const SynchronizeRoomList = changesOfProjects(rooms, 'ProjectID')
export const SynchronizeProjectPicList = changesOfProjects(projectPics, 'ProID')
export const SynchronizeContractorsList = changesOfProjects(contractors, 'ProID')
export const SynchronizeParticipantsList = changesOfProjects(participants, 'ProID')

/** 40: has left the organisation. */
const statusOf = { present: 10, left: 40 }

/** The staff of the owner's organisations; a new phone number changes a person, too. */
export const SynchronizeAccountList = action<{ ProjectOrgIDList?: string[] }>(({ content, store, asker }) => {
  const mine = new Set(projectsOf(store, asker.organisation).map(({ OrgID }) => OrgID))
  const wanted = new Set(content?.ProjectOrgIDList?.filter((id) => mine.has(id)))
  const since = sinceOf(content)
  const changed = new Set(
    store
      .table(accounts)
      .changedSince(since)
      .map(({ ID }) => ID),
  )
  const moved = new Map(
    store
      .table(memberships)
      .changedSince(since)
      .map((row) => [row.MembershipID, row]),
  )
  const present = store
    .table(memberships)
    .all()
    .filter(({ AccountID }) => changed.has(AccountID))
    .map((row) => ({ ...row, IsDeleted: false }))
  return [...new Map([...present.map((row) => [row.MembershipID, row] as const), ...moved]).values()]
    .filter(({ OrgID }) => wanted.has(OrgID))
    .flatMap(({ AccountID, OrgID, PostName, IsDeleted }) => {
      const account = store.table(accounts).get(AccountID)
      if (!account) return []
      const { UserName: username, Mobile: mphone, HeadImg: headimg, firstletter } = account
      const status = IsDeleted ? statusOf.left : statusOf.present
      return { id: AccountID, username, mphone, headimg, firstletter, OrgID, PostName, status, IsDeleted }
    })
})

export const SynchronizeMeasureList = action<ChangesWish>((call) => {
  const wanted = new Set(call.content?.ProjectGuidList as string[] | undefined)
  return newsOf(call, measurements, 'ProID')
    .filter(({ ProID }) => wanted.has(ProID))
    .map(({ MeasureModel, MeasureDetailList, ImgFileList, IsDeleted }) => ({
      MeasureModel: { ...MeasureModel, IsDeleted },
      MeasureDetailList,
      ImgFileList,
    }))
})
