import { useRoute } from 'vue-router'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { signedInUser } from '@/app/permissions'
import { NativeUI } from '@/native/ui'
import { localRecords } from '@/sync/localRecords'

const entries = localRecords<{ page: string; content: object }>('t_local_entry', { key: 'page' })

/** Who has opened the page, and what he had seen by then, may be others the next time. */
const PASSING = ['call', 'parent', 'path', 'page', 'seen']

/** The same for whoever comes back to enter the same. */
export function usePageName(...facts: unknown[]): string {
  const { path, query } = useRoute()
  const own = Object.entries(query).filter(([name]) => !PASSING.includes(name))
  return JSON.stringify([signedInUser()?.OrgModel?.TopOrgID, path, own, ...facts])
}

const ANEW = 0
const CHOICES = [
  { text: '重新填写', tone: 'loses' },
  { text: '继续填写', tone: 'keeps' },
] as const

/**
 * Keeps what is entered on a page without drafts, for as long as the page is open. So only a phone that stops under it leaves
 * something behind, or the end of a login.
 */
export function keptEntry<Content extends object>(page: string) {
  let isKept = false
  const forget = () => entries.drop({ page })
  onLoginEnd(
    shell.views.current().on('close', () => {
      if (isKept) forget().catch(logFailure)
    }),
  )

  return {
    save(content: Content): Promise<void> {
      isKept = true
      return entries.save({ page, content })
    },
    forget,
    /** What was left behind, where the user wants to go on with it. */
    async resume(): Promise<Content | undefined> {
      const left = await entries.read(page).catch(logFailure)
      if (!left) return undefined
      isKept = true
      const question = '上次在这里填写的内容还没有提交成功，是否继续填写？'
      if ((await NativeUI.showDialog('提示', question, [...CHOICES])) !== ANEW) return left.content as Content
      await forget().catch(logFailure)
      return undefined
    },
  }
}
