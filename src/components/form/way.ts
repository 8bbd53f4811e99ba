import { EventUtil } from '@/app/events'
import { askAboutMobileData } from '@/app/mobileData'

export type SendingWay = 'send' | 'queue' | 'offline' | 'stay'

/**
 * Decides by the connection how to send a record. On mobile data the user may choose to queue it, if the form has a
 * queue; 'stay' means that he has cancelled.
 */
export async function chooseSendingWay(canQueue: boolean): Promise<SendingWay> {
  const { NOW, OFFLINE, CELLULAR } = EventUtil.NETWORK
  if (NOW === OFFLINE) return canQueue ? 'queue' : 'offline'
  if (!canQueue || NOW !== CELLULAR) return 'send'
  const answer = await askAboutMobileData('上传将消耗一定流量，是否立即上传？', ['立即上传', '稍后同步', '取消'], 0)
  return (['send', 'queue'] as const)[answer] ?? 'stay'
}
