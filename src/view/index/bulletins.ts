import { computed, type Ref, ref, watch } from 'vue'
import { NativeUtil } from '@/native'
import type { Project } from '@/services/projects'
import { type Announcement, AnnouncementGetMyUnReadAnnouncement, AnnouncementSetRead } from '@/services/workbench'

/** The unread announcements of the current project. */
export function useUnreadAnnouncements(project: Readonly<Ref<Project | null>>, online: Readonly<Ref<boolean>>) {
  const loaded = ref<Announcement[]>([])
  /**
   * Ids of announcements that the user has opened or dismissed. A response requested earlier may still contain them.
   */
  const read = ref(new Set<string>())
  const bulletins = computed(() => loaded.value.filter(({ AnnouncementID }) => !read.value.has(AnnouncementID)))

  async function getNoticeList() {
    const ProjectID = project.value?.ProID
    if (!ProjectID || !online.value) return
    const answer = await AnnouncementGetMyUnReadAnnouncement({ PostContent: { ProjectID } }).catch(() => [])
    if (project.value?.ProID === ProjectID) loaded.value = answer ?? []
  }

  function dismiss({ AnnouncementID }: Announcement) {
    read.value.add(AnnouncementID)
    // If this request fails, the announcement appears again after the next start.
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
    },
  )

  return { bulletins, getNoticeList, dismiss, open }
}
