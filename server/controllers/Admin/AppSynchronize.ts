import { action } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import {
  sharedListChangesAction,
  projectChangesAction,
  type ChangesRequest,
  changedRowsForUser,
  lastDownloadTime,
} from '../../company/changes'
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
  projectDrawings,
} from '../../dictionaries/records'
import { measurements } from '../../work/measuredQuantity'

export const SynchronizeProjectList = action(({ store, asker }) => projectsOfOrganisation(store, asker.organisation))

export const SynchronizeCheckItemList = sharedListChangesAction(checkItems)
export const SynchronizeProblemList = sharedListChangesAction(commonProblems)
export const SynchronizeProcessAcceptanceItemList = sharedListChangesAction(processItems)
export const SynchronizeAcceptancePointList = sharedListChangesAction(acceptancePoints)
export const SynchronizeProfessionList = sharedListChangesAction(professions)

export const SynchronizePrimaryContractRangeList = projectChangesAction(sections, 'ProID')
export const SynchronizeContractRangeList = projectChangesAction(contractRanges, 'ProID')
export const SynchronizeBuildingList = projectChangesAction(buildings, 'ProjectID')
export const SynchronizeBuildingUnitList = projectChangesAction(buildingUnits, 'ProjectID')
export const SynchronizeFloorList = projectChangesAction(floors, 'ProjectID')
export const SynchronizeRoomList = projectChangesAction(rooms, 'ProjectID')
export const SynchronizeProjectPicList = projectChangesAction(projectDrawings, 'ProID')
export const SynchronizeContractorsList = projectChangesAction(contractors, 'ProID')
export const SynchronizeParticipantsList = projectChangesAction(participants, 'ProID')

const memberStatus = { present: 10, left: 40 }

/**
 * The people of the owner's project offices who have changed since the last download. A change of the account counts,
 * too, such as a new phone number.
 */
export const SynchronizeAccountList = action<{ ProjectOrgIDList?: string[] }>(({ content, store, asker }) => {
  const mine = new Set(projectsOfOrganisation(store, asker.organisation).map(({ OrgID }) => OrgID))
  const projectOrgIds = new Set(content?.ProjectOrgIDList?.filter((id) => mine.has(id)))
  const since = lastDownloadTime(content)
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
    .filter(({ OrgID }) => projectOrgIds.has(OrgID))
    .flatMap(({ AccountID, OrgID, PostName, IsDeleted }) => {
      const account = store.table(accounts).get(AccountID)
      if (!account) return []
      const { UserName: username, Mobile: mphone, HeadImg: headimg, firstletter } = account
      const status = IsDeleted ? memberStatus.left : memberStatus.present
      return { id: AccountID, username, mphone, headimg, firstletter, OrgID, PostName, status, IsDeleted }
    })
})

export const SynchronizeMeasureList = action<ChangesRequest>((call) => {
  const wanted = new Set(call.content?.ProjectGuidList as string[] | undefined)
  return changedRowsForUser(call, measurements, 'ProID')
    .filter(({ ProID }) => wanted.has(ProID))
    .map(({ MeasureModel, MeasureDetailList, ImgFileList, IsDeleted }) => ({
      MeasureModel: { ...MeasureModel, IsDeleted },
      MeasureDetailList,
      ImgFileList,
    }))
})
