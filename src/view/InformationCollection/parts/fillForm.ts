import { onScopeDispose, reactive, ref, shallowRef, toRaw } from 'vue'
import { shell } from '@shell'
import { isBackPressed } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { newSaveTime } from '@/components/form'
import { untilArrived } from '@/components/form/arriving'
import { useSavingAhead } from '@/components/form/draft'
import { useSending } from '@/components/form/sending'
import { useLoader } from '@/components/list'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { whileWaiting } from '@/native/waiting'
import {
  buildRows,
  type FillRow,
  findMistake,
  InfoGetFillSave,
  submission,
  taskParts,
} from '@/services/informationCollection'
import { dropChanges, readDraft, removeDraft, saveChanges, saveDraft } from '@/services/informationCollection/draft'

const LEFT = 0
const KEPT = 1

interface Task {
  InfoGetTaskID: string
  InfoGetTemplateID: string
  FillEimension: number
  /** The page that hears of the submission. */
  opener: string
}

/** The answers for all units of a task, from the draft or the server's copy to the submission. */
export function useFillForm({ InfoGetTaskID, InfoGetTemplateID, FillEimension, opener }: Task) {
  let saveLocalTime = newSaveTime()
  /** The phone had changes already when the form was opened. */
  let wasBegun = false
  const loader = useLoader({
    silent: true,
    line: '225',
    load: async () => {
      const draft = await readDraft(InfoGetTaskID)
      const { saved, units, columns } = await taskParts(InfoGetTaskID, InfoGetTemplateID, FillEimension)
      saveLocalTime = draft.saveLocalTime ?? saveLocalTime
      wasBegun = draft.saveLocalTime !== undefined
      // Each by itself: whoever types in one of hundreds must not wait for the others.
      return buildRows(InfoGetTaskID, units, columns, [...draft.changes, ...(draft.data ?? saved)]).map(
        (row) => reactive(row) as FillRow,
      )
    },
  })
  const rows = () => (loader.data ?? []).map((row) => toRaw(row))

  const leave = () => EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  function done() {
    if (opener) NativeUtil.triggerIn(opener, EventUtil.ENUMS.REFRESH_LIST)
    leave()
  }
  const tasks = useSending({ line: '280', done, free: true })
  const mistake = shallowRef<FillRow>()
  const attempts = ref(0)

  async function submit() {
    const arriving = untilArrived()
    if (arriving && !(await arriving)) return
    if (tasks.busy.value || tasks.ended.value) return
    const found = findMistake(rows())
    mistake.value = found?.row
    attempts.value++
    if (found) return shell.toast(found.text)
    await tasks.run(async () => {
      await catchUp()
      await tasks.send(() => InfoGetFillSave(submission(rows()), { saveLocalTime }))
      await removeDraft(InfoGetTaskID).catch(logFailure)
      tasks.end('sent', '提交成功')
    }, '提交失败')
  }

  /** Not stored yet. */
  const changed = new Set<FillRow>()
  const changes = ref(0)
  const { catchUp } = useSavingAhead(
    changes,
    tasks,
    () => changes.value > 0,
    async () => {
      const data = [...changed]
      changed.clear()
      await saveChanges({ InfoGetTaskID, data, saveLocalTime }).catch((error: unknown) => {
        for (const row of data) changed.add(row)
        throw error
      })
    },
    () => dropChanges(InfoGetTaskID),
  )

  /** Without rows nobody has seen his answers: whatever the phone has of them stays. */
  async function settle(isKept: boolean) {
    if (!loader.data?.length) return
    const isWork = wasBegun || changes.value > 0 || attempts.value > 0
    if (isKept) await saveDraft({ InfoGetTaskID, data: rows(), saveLocalTime: isWork ? saveLocalTime : '' })
    await dropChanges(InfoGetTaskID).catch(logFailure)
  }

  async function ask() {
    const answer = await NativeUI.showDialog('提示', '是否保存草稿', [{ text: '取消', tone: 'loses' }, '确定'])
    // A question that was put away leaves everything as it is.
    if (tasks.ended.value || (answer !== LEFT && answer !== KEPT)) return
    try {
      await whileWaiting(() => settle(answer === KEPT))
    } catch (error) {
      logFailure(error)
      return shell.toast('草稿保存失败，手机存储空间可能已满')
    }
    tasks.ended.value = true
    leave()
  }

  function guard(event: EventRecord) {
    if (!isBackPressed() || tasks.busy.value || tasks.ended.value) return
    event.preventDefault()
    void ask()
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, guard)
  onScopeDispose(
    onLoginEnd(async () => {
      if (!tasks.ended.value) await settle(true)
    }),
  )

  return {
    loader,
    submit,
    /** An answer of the row is another than before. */
    noteChange(row: FillRow) {
      changed.add(toRaw(row))
      changes.value++
    },
    busy: tasks.busy,
    /** Grows with each attempt that failed because of the row. */
    mistakeOf: (row: FillRow) => (toRaw(row) === mistake.value ? attempts.value : 0),
  }
}
