import { isBackPressed } from '@/app/backKey'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { isFileFailure } from '@/app/objectStorage/failure'
import { refusalOf } from '@/app/request'
import { whileWaiting } from '@/native/waiting'
import { newSaveTime } from '@/utils/saveTime'
import { askToLeave, askUntilSent } from '../leaving'
import { type Endings, type Tasks, useTasks } from './tasks'

const { BACK_BUTTON } = EventUtil.ENUMS

export interface SendingOptions extends Endings {
  /** The page itself shows what it sends, and reads it again where the outcome is unknown. */
  reload?: () => void
  /** Closes without a question, although something was entered or is on its way; a draft says itself what becomes of it. */
  free?: boolean
  /** False where nobody may hear of a record that perhaps isn't there. */
  tellsLost?: boolean
}

export type Tell = (progress: string) => void

/** What is on its way ends with its page: whoever goes back before it has arrived does so knowingly. */
function guardSending({ busy, ended }: Tasks) {
  async function ask() {
    const question = '正在提交，现在退出可能发送不成功，是否退出？'
    const answer = await askUntilSent(
      () => busy.value,
      (onCreated) => askToLeave(question, '继续等待', onCreated),
    )
    if (answer === 'leave') EventUtil.trigger(BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (!isBackPressed() || !busy.value || ended.value) return
    // The page's own questions are about work that isn't sent yet.
    event.stopPropagation()
    event.preventDefault()
    void ask()
  }
  useEvent(BACK_BUTTON, guard, true)
}

/**
 * Sends what somebody has done on a page, one thing at a time. A record without an answer may have arrived: it keeps its
 * key for the next try, and whoever goes back finds it on the page behind, or he would enter it once more.
 */
export function useSending(options: SendingOptions = {}) {
  const { done, reload, free, tellsLost = true } = options
  const tasks = useTasks(options)
  let saveLocalTime = newSaveTime()
  let hasNews = false
  let isOnItsWay = false
  let isLeaving = false

  function tellNews() {
    hasNews = false
    isOnItsWay = false
    if (reload) reload()
    else if (tellsLost) done?.('sent')
  }
  /** A form that is only a part of its page doesn't close that by itself. */
  function leave() {
    isLeaving = true
    tellNews()
    if (isLeaving) EventUtil.trigger(BACK_BUTTON)
  }
  if (!free) guardSending(tasks)
  useEvent(
    BACK_BUTTON,
    (event: EventRecord, { answered }: { answered?: boolean }) => {
      isLeaving = false
      // After the page's own questions about leaving.
      if ((hasNews || isOnItsWay) && tellsLost && !reload && !answered) event.replaceDefault(leave)
    },
    true,
  )

  return {
    ...tasks,
    /**
     * Posts a record, inside of a task. `work` gets the key by which the server knows it again. The text stands on the
     * waiting layer; null: the button itself shows that it is at work.
     */
    async send<Answer>(
      work: (tell: Tell, saveLocalTime: string) => Promise<Answer>,
      text: string | null = '',
    ): Promise<Answer> {
      const attempt = (tell: Tell) => work(tell, saveLocalTime)
      isOnItsWay = true
      try {
        const answer = await (text === null ? attempt(() => undefined) : whileWaiting(attempt, text))
        hasNews = false
        saveLocalTime = newSaveTime()
        return answer
      } catch (error) {
        // A refusal says nothing of the attempt before it.
        hasNews ||= !refusalOf(error) && !isFileFailure(error)
        throw error
      } finally {
        isOnItsWay = false
      }
    },
    /** What has arrived changes the page behind, though this one stays open. */
    noteNews() {
      hasNews = true
    },
    /** The next record is another one. What became of the last is read where nobody knows it. */
    endRecord() {
      saveLocalTime = newSaveTime()
      if (hasNews) tellNews()
    },
  }
}

export type Sending = ReturnType<typeof useSending>
