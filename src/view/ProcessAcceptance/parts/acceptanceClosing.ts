import { onScopeDispose, ref } from 'vue'
import { type Json, shell } from '@shell'
import { showAndLogFailure } from '@/app/errorLog'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { reportRecordChange } from '@/app/recordChange'
import { useRecordSending } from '@/components/form/sending'
import { useLeaveGuard } from '@/components/leaving'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import { isApplicationMode } from '@/services/processAcceptance'
import { UserError } from '@/utils/userError'
import type { AcceptanceForm } from './acceptanceForm'

const { REFRESH_LIST, BACK_BUTTON } = EventUtil.ENUMS

/**
 * Runs the actions of the acceptance form one at a time. Saves unsaved input when the form closes, or asks the user.
 */
export function useAcceptanceClosing({ form, mode, draftKey, hasNews, saveDraft, deleteDraft }: AcceptanceForm) {
  const { path, parent } = useQuery({ path: 'text', parent: 'text' })
  const busy = ref(false)
  let isClosing = false

  /** Closes the form and reloads the pages that show the acceptance. Deletes the draft if `keepsDraft` is false. */
  async function close(keepsDraft: boolean, news?: unknown) {
    if (!keepsDraft) await deleteDraft().catch(logFailure)
    isClosing = true
    reportRecordChange(form.data?.ID, path || parent, REFRESH_LIST, news as Json)
    NativeUtil.triggerIn('index', REFRESH_LIST)
    EventUtil.trigger(BACK_BUTTON)
  }

  const isUnsaved = () => !isClosing && hasNews.value
  /** Whether there is a draft that lacks the latest input: not every change is saved at once. */
  const isDraftOutdated = () => isUnsaved() && draftKey.value !== null

  function keepNews(event: EventRecord) {
    if (busy.value || !isDraftOutdated()) return
    event.preventDefault()
    event.stopPropagation()
    saveDraft().then(
      () => EventUtil.trigger(BACK_BUTTON),
      (error: unknown) => {
        logFailure(error)
        shell.toast('保存失败')
        // If the user goes back again, he leaves without saving: a full phone must not trap him on this page.
        hasNews.value = false
      },
    )
  }
  useEvent(BACK_BUTTON, keepNews, true)

  const keepSilently = async () => {
    if (isDraftOutdated()) await saveDraft().catch(logFailure)
  }
  /** Saves the draft when the app goes to the background, where the system may end it. */
  const onHidden = () => {
    if (document.hidden) void keepSilently()
  }
  document.addEventListener('visibilitychange', onHidden)
  onScopeDispose(() => document.removeEventListener('visibilitychange', onHidden))
  // Saves the latest input when the login ends, since the page then closes. An application for acceptance is saved even
  // if it has no draft yet.
  onScopeDispose(
    onLoginEnd(async () => {
      if (isDraftOutdated() || (isUnsaved() && isApplicationMode(mode.value))) await saveDraft().catch(logFailure)
    }),
  )
  useLeaveGuard({
    hasWork: () => isUnsaved() && draftKey.value === null,
    busy: () => busy.value && !isClosing,
  })
  /**
   * Called when the user goes back after a request without a response. If `close` is running, it has already told the
   * other pages.
   */
  const leaveLost = () => {
    if (isClosing) EventUtil.trigger(BACK_BUTTON)
    else void close(true)
  }
  const { send } = useRecordSending({ done: leaveLost })

  const closeAfter = (store: () => Promise<unknown>, failure: string) => async () => {
    await store().catch((cause: unknown) => {
      throw new UserError(failure, { cause })
    })
    await close(true)
  }

  return {
    busy,
    close,
    keep: closeAfter(saveDraft, '保存失败'),
    drop: closeAfter(deleteDraft, '删除失败'),
    /**
     * Runs a task, unless another one is running. `withLayer` must be true for tasks that send something to the server.
     */
    async run(task: () => Promise<void>, withLayer = true) {
      if (busy.value) return
      busy.value = true
      const waiting = withLayer ? NativeUI.showWaiting('', false) : null
      try {
        await (withLayer ? send(task, null) : task())
      } catch (error) {
        showAndLogFailure(error)
      } finally {
        void waiting?.close()
        busy.value = false
      }
    },
  }
}

export type AcceptanceClosing = ReturnType<typeof useAcceptanceClosing>
