import { computed, ref, toRaw, watch } from 'vue'
import { useRoute } from 'vue-router'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { signedInUser } from '@/app/permissions'
import { holdPhotos } from '@/native/photos/album'
import { type GridPhoto, isOnPhone } from '@/native/photos/gridPhotos'
import { NativeUI } from '@/native/ui'
import { localRecords } from '@/sync/localRecords'
import { Utils } from '@/utils'
import { useSavingAhead } from './draft'
import type { Tasks } from './tasks'

interface Entry {
  page: string
  content: object
  /** When its author has heard that it waits for him. */
  toldAt: number | null
}

const entries = localRecords<Entry>('t_local_entry', { key: 'page' })

/** Who has opened the page, what he had seen by then, and whether he had a network, may be different the next time. */
const PASSING = ['call', 'parent', 'path', 'page', 'seen', 'onLine']

/**
 * The same for whoever comes back to enter the same. `facts` are what the address doesn't tell: without them, what was entered
 * for one record would go to another.
 */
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

/** In ms. The question comes unasked: a finger that was on its way to the page throws nothing away. */
const SOONEST = 800

async function wantsToGoOn(): Promise<boolean> {
  let shownAt = -Infinity
  const question = '上次在这里填写的内容还没有提交成功，是否继续填写？'
  const answer = await NativeUI.showDialog('提示', question, [...CHOICES], (dialog) => {
    dialog.on('show', () => {
      shownAt = performance.now()
    })
  })
  if (answer !== ANEW) return true
  return performance.now() - shownAt < SOONEST && wantsToGoOn()
}

function keptEntry<Content extends object>(page: string) {
  let isKept = false
  let isClosed = false
  const forget = () => entries.drop({ page })
  onLoginEnd(
    shell.views.current().on('close', () => {
      isClosed = true
      if (isKept) forget().catch(logFailure)
    }),
  )

  return {
    async save(content: Content): Promise<void> {
      // The page works on while it slides away.
      if (isClosed) return
      isKept = true
      await entries.save({ page, content, toldAt: null })
    },
    forget,
    /** What was left behind, where the user wants to go on with it. */
    async resume(): Promise<Content | undefined> {
      const left = await entries.read(page).catch(logFailure)
      if (!left) return undefined
      isKept = true
      if (await wantsToGoOn()) return left.content as Content
      await forget().catch(logFailure)
      return undefined
    },
  }
}

/**
 * Keeps what is entered on a page without drafts, for as long as the page is open. So only a phone that stops under it leaves
 * something behind, or the end of a login. `contents` answers nothing until the page has what it begins with.
 */
export function useKeptEntry<Content extends object>(
  page: string,
  contents: () => Content | undefined,
  show: (left: Content) => unknown,
  tasks: Pick<Tasks, 'busy' | 'ended'> = { busy: ref(false), ended: ref(false) },
) {
  const entry = keptEntry<Content>(page)
  const entered = computed(contents)
  let begun: string | undefined
  // Read through its proxies, a long list takes five times as long.
  const plain = () => toRaw(entered.value)
  const text = () => JSON.stringify(plain())

  async function begin() {
    begun = text()
    const left = await entry.resume()
    if (left) await show(left)
  }
  watch(
    () => entered.value !== undefined,
    (isThere) => {
      if (isThere && begun === undefined) void begin()
    },
    { immediate: true, flush: 'sync' },
  )
  const { catchUp } = useSavingAhead(
    entered,
    tasks,
    () => begun !== undefined && text() !== begun,
    () => entry.save(Utils.objectCopy(plain()!)),
    entry.forget,
  )
  return { catchUp, forget: entry.forget }
}

/** In ms. Some have arrived before the phone stopped, or their page opens no more: they would count as unsent for ever. */
const LONGEST = 30 * 24 * 3600 * 1000

function photosIn(content: object): GridPhoto[] {
  const photos: GridPhoto[] = []
  JSON.stringify(content, (_field, part: GridPhoto | null) => {
    if (part && isOnPhone(part)) photos.push(part)
    return part
  })
  return photos
}

/**
 * Answers whether the phone has stopped under a page of which its user hasn't heard yet, and counts him as told from here
 * on. What nobody came back for ends.
 */
export async function noteLeftEntries(): Promise<boolean> {
  const left = await entries.find()
  for (const entry of left) {
    if (!entry.toldAt) await entries.save({ ...entry, toldAt: Date.now() })
    else if (Date.now() - entry.toldAt > LONGEST) {
      holdPhotos(photosIn(entry.content))
      await entries.drop(entry)
    }
  }
  return left.some(({ toldAt }) => !toldAt)
}
