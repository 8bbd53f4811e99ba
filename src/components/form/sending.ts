import { watch } from 'vue'
import { EventUtil, type EventRecord } from '@/app/events'
import { askAboutData } from '@/app/mobileData'
import { useEvent } from '@/app/useEvent'
import { askToLeave } from '../leaving'
import type { Tasks } from './tasks'

export type Way = 'send' | 'queue' | 'offline' | 'stay'

/** How a record leaves the phone now. Only a form that can queue has a choice to offer on a metered connection. */
export async function chooseWay(canQueue: boolean): Promise<Way> {
  const { NOW, OFFLINE, CELLULAR } = EventUtil.NETWORK
  if (NOW === OFFLINE) return canQueue ? 'queue' : 'offline'
  if (!canQueue || NOW !== CELLULAR) return 'send'
  const answer = await askAboutData('上传将消耗一定流量，是否立即上传？', ['立即上传', '稍后同步', '取消'], 0)
  return (['send', 'queue'] as const)[answer] ?? 'stay'
}

/**
 * What is on its way ends with its page: whoever goes back before it has arrived does so knowingly. It may arrive all the
 * same, as `tellOpener` lets the page behind know.
 */
export function guardSending({ busy, ended }: Pick<Tasks, 'busy' | 'ended'>, tellOpener = () => {}) {
  let isLeaving = false
  let hasLeft = false

  async function ask() {
    let stopWatching = () => {}
    const question = '正在提交，现在退出可能发送不成功，是否退出？'
    const answer = await askToLeave(question, '继续等待', (dialog) => {
      stopWatching = watch(busy, () => dialog.close())
    })
    stopWatching()
    if (answer !== 'leave') return
    isLeaving = true
    // That goes back, too, where the form is a page of its own.
    tellOpener()
    if (!hasLeft) EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (!busy.value || ended.value) return
    // The page's own questions are about work that isn't sent yet.
    event.stopPropagation()
    if (isLeaving) return void (hasLeft = true)
    event.preventDefault()
    void ask()
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, guard, true)
}
