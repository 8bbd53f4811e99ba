import { onScopeDispose, ref } from 'vue'
import { type Json, shell } from '@shell'
import { noteFailedTap } from '@/app/errorLog'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { useSending } from '@/components/form/sending'
import { useLeaving } from '@/components/leaving'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import { isApplication } from '@/services/processAcceptance'
import { UserError } from '@/utils/userError'
import type { AcceptanceForm } from './acceptanceForm'

const { REFRESH_LIST, BACK_BUTTON } = EventUtil.ENUMS

/** What is done on the acceptance form happens once, and nothing that was entered is lost when the form closes. */
export function useAcceptanceClosing({ mode, draftKey, hasNews, saveDraft, deleteDraft }: AcceptanceForm) {
  const { path, parent } = useQuery({ path: 'text', parent: 'text' })
  const busy = ref(false)
  let isClosing = false

  /** Tells the pages that show the acceptance, and closes this one. */
  async function close(keepsDraft: boolean, news?: unknown) {
    if (!keepsDraft) await deleteDraft().catch(logFailure)
    isClosing = true
    if (path || parent) NativeUtil.triggerIn(path || parent, REFRESH_LIST, news as Json)
    NativeUtil.triggerIn('index', REFRESH_LIST)
    EventUtil.trigger(BACK_BUTTON)
  }

  const isUnsaved = () => !isClosing && hasNews.value
  /** What was entered since the last photo stands in no draft yet, though there is one. */
  const isBehind = () => isUnsaved() && draftKey.value !== null

  function keepNews(event: EventRecord) {
    if (busy.value || !isBehind()) return
    event.preventDefault()
    event.stopPropagation()
    saveDraft().then(
      () => EventUtil.trigger(BACK_BUTTON),
      (error: unknown) => {
        logFailure(error)
        shell.toast('保存失败')
        // Whoever goes back once more does so knowingly.
        hasNews.value = false
      },
    )
  }
  useEvent(BACK_BUTTON, keepNews, true)

  const keepSilently = async () => {
    if (isBehind()) await saveDraft().catch(logFailure)
  }
  /** The system ends applications that nobody looks at. */
  const onHidden = () => {
    if (document.hidden) void keepSilently()
  }
  document.addEventListener('visibilitychange', onHidden)
  onScopeDispose(() => document.removeEventListener('visibilitychange', onHidden))
  // Then the form goes, and an application with it that has no draft yet.
  onScopeDispose(
    onLoginEnd(async () => {
      if (isBehind() || (isUnsaved() && isApplication(mode.value))) await saveDraft().catch(logFailure)
    }),
  )
  useLeaving({
    hasWork: () => isUnsaved() && draftKey.value === null,
    busy: () => busy.value && !isClosing,
  })
  /** After an attempt whose answer got lost. A form that is closing has told them already. */
  const leaveLost = () => {
    if (isClosing) EventUtil.trigger(BACK_BUTTON)
    else void close(true)
  }
  const { send } = useSending({ done: leaveLost })

  const closeAfter = (store: () => Promise<unknown>, failure: string) => async () => {
    await store().catch((cause: unknown) => {
      throw new UserError(failure, { cause })
    })
    await close(true)
  }

  return {
    busy,
    close,
    /** Closes the form over its draft. */
    keep: closeAfter(saveDraft, '保存失败'),
    /** The same without it. */
    drop: closeAfter(deleteDraft, '删除失败'),
    /** Runs one thing at a time, behind a layer where it waits for the server. */
    async run(task: () => Promise<void>, withLayer = true) {
      if (busy.value) return
      busy.value = true
      const waiting = withLayer ? NativeUI.showWaiting('', false) : null
      try {
        await (withLayer ? send(task, null) : task())
      } catch (error) {
        noteFailedTap(error)
      } finally {
        void waiting?.close()
        busy.value = false
      }
    },
  }
}

export type AcceptanceClosing = ReturnType<typeof useAcceptanceClosing>
