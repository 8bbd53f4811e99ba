import { isBackEventFromUser } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { isFileUploadError } from '@/app/objectStorage/failure'
import { refusalOf } from '@/app/request'
import { runWithWaitingLayer } from '@/native/waiting'
import { newSaveLocalTime } from '@/utils/saveTime'
import { askToLeave, askWhileSending } from '../leaving'
import { type ExclusiveTaskOptions, type ExclusiveTasks, useExclusiveTasks } from './tasks'

const { BACK_BUTTON } = EventUtil.ENUMS

export interface SendingOptions extends ExclusiveTaskOptions {
  /** Reloads the records that the page shows. `beginNextRecord` calls it if the last record may have arrived. */
  reload?: () => void
  /**
   * Lets the user leave without a question, even with unsent changes or during the sending. If the form has a draft,
   * the draft's own options still apply.
   */
  leavesWithoutAsking?: boolean
  /** If false, a record that got no response isn't reported with `done('sent')`. */
  reportsUnconfirmed?: boolean
}

export type TellProgress = (progress: string) => void

/** Asks the user before he leaves during the sending: the request ends with the page. */
function guardSending({ busy, ended }: ExclusiveTasks) {
  async function ask() {
    const question = '正在提交，现在退出可能提交不成功，是否退出？'
    const answer = await askWhileSending(
      () => busy.value,
      (onCreated) => askToLeave(question, '继续等待', onCreated),
    )
    if (answer === 'leave') EventUtil.trigger(BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (!isBackEventFromUser() || !busy.value || ended.value) return
    // Otherwise the page could ask a second question about leaving.
    event.stopPropagation()
    event.preventDefault()
    void ask()
  }
  useEvent(BACK_BUTTON, guard, true)
}

/**
 * Sends the records of a page, one at a time. If a response is lost, another attempt uses the same key, so that the
 * server doesn't store the record twice.
 */
export function useRecordSending(options: SendingOptions = {}) {
  const { done, reload, leavesWithoutAsking, reportsUnconfirmed = true } = options
  const tasks = useExclusiveTasks(options)
  let saveLocalTime = newSaveLocalTime()
  let hasNews = false
  let isOnItsWay = false
  let isLeaving = false

  function tellNews() {
    hasNews = false
    isOnItsWay = false
    if (reload) reload()
    else if (reportsUnconfirmed) done?.('sent')
  }
  /** Reports the record as sent, then closes the page if `done` hasn't done so. */
  function leave() {
    isLeaving = true
    tellNews()
    if (isLeaving) EventUtil.trigger(BACK_BUTTON)
  }
  if (!leavesWithoutAsking) guardSending(tasks)
  useEvent(
    BACK_BUTTON,
    (event: EventRecord, { answered }: { answered?: boolean }) => {
      isLeaving = false
      // Runs `leave` instead of only closing the page. The page's own questions about leaving come first.
      if ((hasNews || isOnItsWay) && reportsUnconfirmed && !reload && !answered) event.replaceDefault(leave)
    },
    true,
  )

  return {
    ...tasks,
    /**
     * Sends a record; call it within `run`. `work` gets the key by which the server recognises a repeated attempt.
     * `text` is shown on the waiting layer; null shows no layer, for buttons with a loading sign of their own.
     */
    async send<Answer>(
      work: (tell: TellProgress, saveLocalTime: string) => Promise<Answer>,
      text: string | null = '',
    ): Promise<Answer> {
      const attempt = (tell: TellProgress) => work(tell, saveLocalTime)
      isOnItsWay = true
      try {
        const answer = await (text === null ? attempt(() => undefined) : runWithWaitingLayer(attempt, text))
        hasNews = false
        saveLocalTime = newSaveLocalTime()
        return answer
      } catch (error) {
        // Stays true after a refusal: an earlier attempt may have arrived.
        hasNews ||= !refusalOf(error) && !isFileUploadError(error)
        throw error
      } finally {
        isOnItsWay = false
      }
    },
    /**
     * Call it after a change that leaves this page open: `done('sent')` then tells the opener when the user goes back.
     */
    reloadOpenerOnLeave() {
      hasNews = true
    },
    /**
     * Call it before the user enters another record: otherwise the server could take that record for a repeated
     * attempt. If the last record may have arrived, this also calls `reload` or `done`.
     */
    beginNextRecord() {
      saveLocalTime = newSaveLocalTime()
      if (hasNews) tellNews()
    },
  }
}

export type Sending = ReturnType<typeof useRecordSending>
