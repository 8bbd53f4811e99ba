import { reactive, ref, shallowRef } from 'vue'
import type { Json } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { useLoader } from '@/components/list'
import { NativeUtil } from '@/native'
import { movePhotosToAlbum } from '@/native/photos/album'
import { useQuery } from '@/router/query'
import {
  type AcceptanceDraft,
  acceptanceDrafts,
  type AcceptanceLogEntry,
  type AcceptanceModel,
  assemble,
  followStep,
  type FormPoint,
  GetSingleProcessAcceptance,
  happenedToAcceptance,
  isApplication,
  MODE,
  type Mode,
  modeFor,
  recordResult,
  unshownEntries,
  withOwnResults,
} from '@/services/processAcceptance'
import { assertSeen, Overtaken, seenOf } from '@/sync/seen'
import type { Check } from '@/utils/mistakes'
import { load, open, type Opened } from './acceptanceOpening'

const { REFRESH_LIST } = EventUtil.ENUMS

const peopleIn = ({
  AcceptanceAccountStr,
  AcceptanceAccountNameStr,
  CcAccountStr,
  CcAccountNameStr,
}: AcceptanceModel) => ({ AcceptanceAccountStr, AcceptanceAccountNameStr, CcAccountStr, CcAccountNameStr })

/** The record on the acceptance form: a new application, a draft, or an acceptance that the server has. */
export function useAcceptanceForm() {
  const query = useQuery({ ID: 'text', saveLocalTime: 'text', path: 'text', parent: 'text' })
  const mode = ref<Mode>(MODE.NEW)
  const draftKey = shallowRef<string | number | null>(query.saveLocalTime || null)
  /** By this the server recognises what it has taken already. */
  const key = shallowRef(query.saveLocalTime || Date.now())
  /** What was entered and stands in no draft yet. */
  const hasNews = ref(false)
  /** What keeps the application from being sent. */
  const mistake = shallowRef<Check<AcceptanceModel>>()

  const form = useLoader({
    silent: true,
    async load() {
      const opened = await open(query)
      mode.value = opened.mode
      draftKey.value = opened.saveLocalTime ?? draftKey.value
      NativeUtil.setNativeTitleText(opened.record.ProcessAcceptanceModel.ProcessAcceptanceItemName || '工序验收')
      return reactive(opened) as Opened
    },
  })

  const assembled = () => assemble({ ...form.data!, mode: mode.value, saveLocalTime: draftKey.value ?? key.value })

  async function saveDraft(last?: Pick<AcceptanceDraft, 'saveLocalTime'>) {
    draftKey.value ??= key.value
    hasNews.value = false
    const draft = assembled()
    draft.ProcessAcceptancePointList.push(...unshownEntries(form.data!))
    await acceptanceDrafts.save(draft, last).catch((error: unknown) => {
      hasNews.value = true
      throw error
    })
  }

  /** Photos that the form doesn't show were neither sent nor given up when their draft goes. */
  const keepUnshown = () =>
    movePhotosToAlbum(unshownEntries(form.data!).flatMap((entry) => entry.ProcessAcceptancePointImgList ?? []))

  function enter(point: FormPoint, isPhoto: boolean) {
    const { record, ID } = form.data!
    recordResult(point, record, mode.value, ID)
    hasNews.value = true
    if (isPhoto && mode.value === MODE.NEW) saveDraft().catch(logFailure)
  }

  /**
   * Fails where others have gone on with the acceptance since the user saw it: then the page shows it as it is now, and what he
   * sends after that is another step.
   */
  async function catchUp() {
    const { ID, record } = form.data!
    if (!ID) return
    try {
      await assertSeen(seenOf(happenedToAcceptance(record.ProcessAcceptanceSiteLog)), async () => {
        const { ProcessAcceptanceModel, ProcessAcceptanceSiteLog: log } = await GetSingleProcessAcceptance(ID)
        return modeFor(ProcessAcceptanceModel, signedInUser()?.ID ?? '') === mode.value
          ? happenedToAcceptance(log ?? [])
          : null
      })
    } catch (error) {
      if (error instanceof Overtaken) await beginRound(await load(ID))
      throw error
    }
  }

  async function beginRound({ record, points }: Opened) {
    const opened = form.data!
    await keepUnshown()
    if (isApplication(mode.value))
      Object.assign(record.ProcessAcceptanceModel, peopleIn(opened.record.ProcessAcceptanceModel))
    Object.assign(opened, { record, points: withOwnResults(points, opened.points) })
    const saveLocalTime = draftKey.value
    key.value = Date.now()
    if (saveLocalTime === null) return
    draftKey.value = key.value
    await saveDraft({ saveLocalTime })
  }

  /** The acceptor has handed the acceptance on. */
  function takeOver(news: {
    ProcessAcceptanceModel?: Partial<AcceptanceModel>
    ProcessAcceptanceLogModel?: AcceptanceLogEntry
  }) {
    const { record } = form.data!
    Object.assign(record.ProcessAcceptanceModel, news.ProcessAcceptanceModel)
    if (news.ProcessAcceptanceLogModel) record.ProcessAcceptanceSiteLog.push(news.ProcessAcceptanceLogModel)
    mode.value = modeFor(record.ProcessAcceptanceModel, signedInUser()?.ID ?? '')
    if (mode.value !== MODE.READ) return
    // What he has begun here is no longer his to send, and no longer waits for him in the list from which he came.
    hasNews.value = false
    NativeUtil.triggerIn(query.path || query.parent, REFRESH_LIST, news.ProcessAcceptanceModel as Json)
  }

  /** Whether it was handed on is for the server to say. What the user has entered stays. */
  async function renew() {
    const { ProcessAcceptanceModel, ProcessAcceptanceSiteLog: log } = await GetSingleProcessAcceptance(query.ID)
    form.data!.record.ProcessAcceptanceSiteLog = log ?? []
    await followStep(ProcessAcceptanceModel)
    takeOver({ ProcessAcceptanceModel })
  }

  useEvent(REFRESH_LIST, (_event, news: Parameters<typeof takeOver>[0]) => {
    if (!form.data) return
    if (news.ProcessAcceptanceModel) takeOver(news)
    else if (query.ID) renew().catch(logFailure)
  })

  return {
    form,
    mode,
    key,
    draftKey,
    hasNews,
    mistake,
    isStored: Boolean(query.ID),
    enter,
    assembled,
    saveDraft,
    catchUp,
    async deleteDraft() {
      // Nothing may save it again before the form has closed.
      hasNews.value = false
      if (draftKey.value === null) return
      await keepUnshown()
      await acceptanceDrafts.drop({ saveLocalTime: draftKey.value })
    },
  }
}

export type AcceptanceForm = ReturnType<typeof useAcceptanceForm>
