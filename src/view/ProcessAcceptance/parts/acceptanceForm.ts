import { reactive, ref, shallowRef } from 'vue'
import type { Json } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { reportRecordChange, useRecordChange } from '@/app/recordChange'
import { useLoader } from '@/components/list'
import { NativeUtil } from '@/native'
import { movePhotosToAlbum } from '@/native/photos/album'
import { useQuery } from '@/router/query'
import {
  type AcceptanceDraft,
  acceptanceDrafts,
  type AcceptanceLogEntry,
  type AcceptanceModel,
  createAcceptanceDraft,
  updateAcceptanceCopy,
  type AcceptanceFormPoint,
  GetSingleProcessAcceptance,
  acceptanceEvents,
  acceptanceLogTypeLabels,
  isApplicationMode,
  ACCEPTANCE_FORM_MODE,
  type AcceptanceFormMode,
  acceptanceFormModeFor,
  recordCheckPointResult,
  unshownPointResults,
  addUnsentPointResults,
} from '@/services/processAcceptance'
import { assertStepNotLate, ChangedByOthersError, lastSeenEventId } from '@/sync/seen'
import type { FormCheck } from '@/utils/mistakes'
import { loadStoredAcceptance, loadAcceptanceForForm, type OpenedAcceptance } from './acceptanceOpening'

const { REFRESH_LIST } = EventUtil.ENUMS

const peopleIn = ({
  AcceptanceAccountStr,
  AcceptanceAccountNameStr,
  CcAccountStr,
  CcAccountNameStr,
}: AcceptanceModel) => ({ AcceptanceAccountStr, AcceptanceAccountNameStr, CcAccountStr, CcAccountNameStr })

/** The record on the acceptance form: a new application, a draft, or an acceptance from the server. */
export function useAcceptanceForm() {
  const query = useQuery({ ID: 'text', saveLocalTime: 'text', path: 'text', parent: 'text' })
  const mode = ref<AcceptanceFormMode>(ACCEPTANCE_FORM_MODE.NEW)
  const draftKey = shallowRef<string | number | null>(query.saveLocalTime || null)
  /** The `saveLocalTime` by which the server recognises a repeated attempt. */
  const key = shallowRef(query.saveLocalTime || Date.now())
  /** Whether some input isn't saved in a draft yet. */
  const hasNews = ref(false)
  /** The failed check that keeps the application from being sent. */
  const mistake = shallowRef<FormCheck<AcceptanceModel>>()
  /** Whether the form has sent its present input. Stays false for a draft, which may hold input for the next round. */
  let mayHaveArrived = false

  /** What the form loads: a draft by its `saveLocalTime`, or else an acceptance by its `ID`. */
  let keys = query
  const form = useLoader({
    silent: true,
    async load() {
      const opened = await loadAcceptanceForForm(keys)
      mode.value = opened.mode
      draftKey.value = opened.saveLocalTime ?? draftKey.value
      NativeUtil.setNativeTitleText(opened.record.ProcessAcceptanceModel.ProcessAcceptanceItemName || '工序验收')
      return reactive(opened) as OpenedAcceptance
    },
  })

  const assembled = () =>
    createAcceptanceDraft({ ...form.data!, mode: mode.value, saveLocalTime: draftKey.value ?? key.value })

  async function saveDraft(last?: Pick<AcceptanceDraft, 'saveLocalTime'>) {
    draftKey.value ??= key.value
    hasNews.value = false
    const draft = assembled()
    draft.ProcessAcceptancePointList.push(...unshownPointResults(form.data!))
    await acceptanceDrafts.save(draft, last).catch((error: unknown) => {
      hasNews.value = true
      throw error
    })
  }

  /** Saves hidden photos in the album: they are never sent, and would be lost with the draft. */
  const moveUnshownToAlbum = () =>
    movePhotosToAlbum(unshownPointResults(form.data!).flatMap((entry) => entry.ProcessAcceptancePointImgList ?? []))

  function enter(point: AcceptanceFormPoint, isPhoto: boolean) {
    const { record, ID } = form.data!
    recordCheckPointResult(point, record, mode.value, ID)
    hasNews.value = true
    mayHaveArrived = false
    if (isPhoto && isApplicationMode(mode.value)) saveDraft().catch(logFailure)
  }

  /**
   * Throws if the user's step is late (see `assertStepNotLate`). If he can still take the step, the form then shows the
   * current state, and whatever he sends afterwards is a new step. `logType`: the `LogType` that the step gets.
   */
  async function catchUp(logType: number) {
    const { ID, record } = form.data!
    if (!ID) return
    try {
      await assertStepNotLate(lastSeenEventId(acceptanceEvents(record.ProcessAcceptanceSiteLog)), async () => {
        const { ProcessAcceptanceModel, ProcessAcceptanceSiteLog: log } = await GetSingleProcessAcceptance(ID)
        return {
          happened: acceptanceEvents(log ?? []),
          allowsStep: acceptanceFormModeFor(ProcessAcceptanceModel, signedInUser()?.ID ?? '') === mode.value,
          mayHaveArrived,
          stepText: acceptanceLogTypeLabels[logType]?.text,
        }
      })
    } catch (error) {
      if (error instanceof ChangedByOthersError) await beginRound(await loadStoredAcceptance(ID))
      throw error
    }
    mayHaveArrived = true
  }

  async function beginRound({ record, points }: OpenedAcceptance) {
    const opened = form.data!
    await moveUnshownToAlbum()
    if (isApplicationMode(mode.value))
      Object.assign(record.ProcessAcceptanceModel, peopleIn(opened.record.ProcessAcceptanceModel))
    Object.assign(opened, { record, points: addUnsentPointResults(points, opened.points) })
    const saveLocalTime = draftKey.value
    key.value = Date.now()
    if (saveLocalTime === null) return
    draftKey.value = key.value
    await saveDraft({ saveLocalTime })
  }

  /** Updates the form after the user has changed the acceptor or the people who get a copy. */
  function takeOver(news: {
    ProcessAcceptanceModel?: Partial<AcceptanceModel>
    ProcessAcceptanceLogModel?: AcceptanceLogEntry
  }) {
    const { record } = form.data!
    Object.assign(record.ProcessAcceptanceModel, news.ProcessAcceptanceModel)
    if (news.ProcessAcceptanceLogModel) record.ProcessAcceptanceSiteLog.push(news.ProcessAcceptanceLogModel)
    mode.value = acceptanceFormModeFor(record.ProcessAcceptanceModel, signedInUser()?.ID ?? '')
    if (mode.value !== ACCEPTANCE_FORM_MODE.READ) return
    // The user can't decide any more: his input needs no saving, and the previous page must update its list.
    hasNews.value = false
    reportRecordChange(form.data!.ID, query.path || query.parent, REFRESH_LIST, news.ProcessAcceptanceModel as Json)
  }

  /** Asks the server for the current acceptor, since the response to a change was lost. Keeps the user's input. */
  async function renew() {
    const { ProcessAcceptanceModel, ProcessAcceptanceSiteLog: log } = await GetSingleProcessAcceptance(query.ID)
    form.data!.record.ProcessAcceptanceSiteLog = log ?? []
    await updateAcceptanceCopy(query.ID, ProcessAcceptanceModel)
    takeOver({ ProcessAcceptanceModel })
  }

  useEvent(REFRESH_LIST, (_event, news: Parameters<typeof takeOver>[0]) => {
    if (!form.data) return
    if (news.ProcessAcceptanceModel) takeOver(news)
    else if (query.ID) renew().catch(logFailure)
  })
  useRecordChange(
    // Doesn't reload a form with unsaved input, which would be lost.
    (id) => id === form.data?.ID && !hasNews.value,
    () => {
      // Loads by the id: a draft is gone once it was sent.
      keys = { ...query, ID: form.data!.ID!, saveLocalTime: '' }
      form.reload()
    },
  )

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
      // Keeps other functions from saving the draft again before the form has closed.
      hasNews.value = false
      if (draftKey.value === null) return
      await moveUnshownToAlbum()
      await acceptanceDrafts.drop({ saveLocalTime: draftKey.value })
    },
  }
}

export type AcceptanceForm = ReturnType<typeof useAcceptanceForm>
