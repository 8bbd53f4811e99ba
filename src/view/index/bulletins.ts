import { computed, type Ref, ref, watch } from 'vue'
import { shell } from '@shell'
import { presentTime } from '@/app/presentTime'
import { NativeUtil } from '@/native'
import type { Project } from '@/services/projects'
import { type Announcement, AnnouncementGetMyUnReadAnnouncement, AnnouncementSetRead } from '@/services/workbench'

/** In ms. Until then the strip doesn't move what is below it under somebody's finger. */
const FRESH = 10 * 60_000

/** The unread announcements of the current project. */
export function useBulletins(project: Readonly<Ref<Project | null>>, online: Readonly<Ref<boolean>>) {
  const loaded = ref<Announcement[]>([])
  /** An answer that was under way when the user read one would bring it back. */
  const read = ref(new Set<string>())
  const bulletins = computed(() => loaded.value.filter(({ AnnouncementID }) => !read.value.has(AnnouncementID)))

  /** By the date, which goes on while the phone sleeps. */
  let askedAt = 0

  async function ask(otherwise: () => Announcement[]) {
    const ProjectID = project.value?.ProID
    if (!ProjectID || !online.value) return
    askedAt = Date.now()
    const answer = await AnnouncementGetMyUnReadAnnouncement({ PostContent: { ProjectID } }).catch(otherwise)
    if (project.value?.ProID === ProjectID) loaded.value = answer ?? []
  }
  const getNoticeList = () => ask(() => [])

  function dismiss({ AnnouncementID }: Announcement) {
    read.value.add(AnnouncementID)
    // Left unread on the server, it comes again with the next start.
    AnnouncementSetRead({ PostContent: AnnouncementID }).catch(() => undefined)
  }

  function open(announcement: Announcement) {
    const { AnnouncementID, AnnouncementName } = announcement
    NativeUtil.openPage('console/noticeDetail', { AnnouncementID, AnnouncementName })
    dismiss(announcement)
  }

  watch(
    () => project.value?.ProID,
    () => {
      loaded.value = []
      void getNoticeList()
    },
  )
  watch(online, () => void getNoticeList())
  const view = shell.views.current()
  // The workbench may have been in front all night: no "show" brings what has been announced since.
  watch(presentTime, () => {
    if (view.visible && Math.abs(Date.now() - askedAt) > FRESH) void ask(() => loaded.value)
  })

  return { bulletins, getNoticeList, dismiss, open }
}
