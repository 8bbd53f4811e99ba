import { action, createPagedResult, throwRefusal, type SignedCall } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import { announcements, announcementReadMarks } from '../../work/announcements'

/** The announcements of the user's projects, newest first. */
function announcementsFor({ asker, store }: SignedCall) {
  const projects = new Set(projectsOfOrganisation(store, asker.organisation).map(({ ProID }) => ProID))
  return store
    .table(announcements)
    .all()
    .filter(({ ProjectID }) => projects.has(ProjectID))
    .sort((one, other) => other.CreateTime.localeCompare(one.CreateTime))
}

function unreadFor(call: SignedCall) {
  const marks = call.store.table(announcementReadMarks).where({ AccountID: call.asker.account.ID })
  const read = new Set(marks.map(({ AnnouncementID }) => AnnouncementID))
  return announcementsFor(call).filter(({ AnnouncementID }) => !read.has(AnnouncementID))
}

const find = (call: SignedCall<string>) =>
  announcementsFor(call).find(({ AnnouncementID }) => AnnouncementID === call.content) ?? throwRefusal('公告不存在')

export const GetMyUnReadAnnouncement = action<{ ProjectID: string }>((call) =>
  unreadFor(call).filter(({ ProjectID }) => ProjectID === call.content.ProjectID),
)

export const GetPageList = action<{ HaveRead?: boolean } | null>((call) =>
  createPagedResult(call.content?.HaveRead ? announcementsFor(call) : unreadFor(call), call.page),
)

export const GetSingle = action<string>((call) => ({ AnnouncementModel: find(call) }))

export const SetRead = action<string>((call) => {
  const { AnnouncementID } = find(call)
  const AccountID = call.asker.account.ID
  call.store
    .table(announcementReadMarks)
    .put({ ReadMarkID: `${AnnouncementID} ${AccountID}`, AnnouncementID, AccountID })
})
