import { onScopeDispose, reactive, ref, shallowRef, toRaw } from 'vue'
import { shell } from '@shell'
import { isBackEventFromUser } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { reportRecordChange } from '@/app/recordChange'
import { newSaveLocalTime } from '@/components/form'
import { waitForArrivingInput } from '@/components/form/arriving'
import { useAutosave } from '@/components/form/draft'
import { useRecordSending } from '@/components/form/sending'
import { confirmLeaving, UNSAVED_QUESTION } from '@/components/leaving'
import { useLoader } from '@/components/list'
import { NativeUI } from '@/native/ui'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  createCollectionFormRows,
  type FillRow,
  findIncompleteCollectionRow,
  InfoGetFillSave,
  collectionRowsToSubmit,
  readCollectionFormParts,
} from '@/services/informationCollection'
import {
  deleteChangedCollectionUnits,
  readCollectionDraft,
  deleteCollectionDraft,
  saveChangedCollectionUnits,
  saveCollectionDraft,
} from '@/services/informationCollection/draft'

const DISCARDED = 0
const KEPT = 1

interface Task {
  InfoGetTaskID: string
  InfoGetTemplateID: string
  FillEimension: number
  /** Route of the page that reloads after the submission. */
  opener: string
}

/**
 * The form with the answers for all units of a task. Answers that the phone has stored replace those from the server.
 */
export function useCollectionAnswersForm({ InfoGetTaskID, InfoGetTemplateID, FillEimension, opener }: Task) {
  let saveLocalTime = newSaveLocalTime()
  /** Whether the form has restored answers that are in no draft: the app was closed before the user could save them. */
  let wasInterrupted = false
  const loader = useLoader({
    silent: true,
    logLabel: '225',
    load: async () => {
      const draft = await readCollectionDraft(InfoGetTaskID)
      const { saved, units, columns } = await readCollectionFormParts(InfoGetTaskID, InfoGetTemplateID, FillEimension)
      saveLocalTime = draft.saveLocalTime ?? saveLocalTime
      wasInterrupted = draft.changes.length > 0
      // Makes each row reactive by itself: in one reactive list of hundreds of units, typing would be slow.
      return createCollectionFormRows(InfoGetTaskID, units, columns, [...draft.changes, ...(draft.data ?? saved)]).map(
        (row) => reactive(row) as FillRow,
      )
    },
  })
  const rows = () => (loader.data ?? []).map((row) => toRaw(row))

  const leave = () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  function done() {
    reportRecordChange(InfoGetTaskID, opener, EventUtil.ENUMS.REFRESH_LIST)
    leave()
  }
  const sending = useRecordSending({ logLabel: '280', done, leavesWithoutAsking: true })
  const mistake = shallowRef<FillRow>()
  const attempts = ref(0)

  async function submit() {
    const arriving = waitForArrivingInput()
    if (arriving && !(await arriving)) return
    if (sending.busy.value || sending.ended.value) return
    const found = findIncompleteCollectionRow(rows())
    mistake.value = found?.row
    attempts.value++
    if (found) return shell.toast(found.text)
    await sending.run(async () => {
      await catchUp()
      await sending.send(() => InfoGetFillSave(collectionRowsToSubmit(rows()), { saveLocalTime }))
      await deleteCollectionDraft(InfoGetTaskID).catch(logFailure)
      sending.end('sent', '提交成功')
    }, '提交失败')
  }

  /** The rows with changes that the phone hasn't stored yet. */
  const changed = new Set<FillRow>()
  const changes = ref(0)
  const { catchUp } = useAutosave(
    changes,
    sending,
    () => changes.value > 0,
    async () => {
      const data = [...changed]
      changed.clear()
      await saveChangedCollectionUnits({ InfoGetTaskID, data, saveLocalTime }).catch((error: unknown) => {
        for (const row of data) changed.add(row)
        throw error
      })
    },
    () => deleteChangedCollectionUnits(InfoGetTaskID),
  )

  const hasUnsaved = () => wasInterrupted || changes.value > 0

  /** Saves the answers as a draft, or discards the changes. */
  async function settle(isKept: boolean) {
    if (isKept) await saveCollectionDraft({ InfoGetTaskID, data: rows(), saveLocalTime })
    await deleteChangedCollectionUnits(InfoGetTaskID).catch(logFailure)
  }

  async function ask() {
    const answer = await NativeUI.showDialog('提示', '是否保存草稿', [{ text: '取消', tone: 'loses' }, '确定'])
    // If the user closes the question without an answer, the form stays open.
    if (sending.ended.value || (answer !== DISCARDED && answer !== KEPT)) return
    // Asks again before answers are lost: in most questions "取消" keeps the user on the page.
    if (answer === DISCARDED && !(await confirmLeaving(UNSAVED_QUESTION))) return
    try {
      await runWithWaitingLayer(() => settle(answer === KEPT))
    } catch (error) {
      logFailure(error)
      return shell.toast('草稿保存失败，手机存储空间可能已满')
    }
    sending.ended.value = true
    leave()
  }

  function guard(event: EventRecord) {
    if (!isBackEventFromUser() || sending.busy.value || sending.ended.value) return
    if (!hasUnsaved()) return
    event.preventDefault()
    void ask()
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, guard)
  onScopeDispose(
    onLoginEnd(async () => {
      if (!sending.ended.value && hasUnsaved()) await settle(true)
    }),
  )

  return {
    loader,
    submit,
    /** Call it whenever an answer in the row has changed. */
    noteChange(row: FillRow) {
      changed.add(toRaw(row))
      changes.value++
    },
    busy: sending.busy,
    /** The number of attempts to submit the form, if the last one failed because of this row; otherwise 0. */
    mistakeOf: (row: FillRow) => (toRaw(row) === mistake.value ? attempts.value : 0),
  }
}
