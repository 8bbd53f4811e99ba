import { shallowRef } from 'vue'
import { fillSourceHost } from '@/app/objectStorage/addresses'
import { thumbnailAddressOf } from '@/app/objectStorage'
import type { HistoryEntry } from '@/components/detail'
import { type RecordEvent, ChangedByOthersError } from '@/sync/seen'
import { timeText } from '@/utils'

const entryOf = ({ id, kind, CreaterName, CreateTime, text, pictures = [] }: RecordEvent): HistoryEntry => ({
  id,
  kind,
  author: CreaterName ?? '',
  time: timeText(CreateTime),
  text,
  pictures: pictures.map((address) => ({ thumbnail: thumbnailAddressOf(address), path: fillSourceHost(address) })),
})

/**
 * Wrap a request in `noticing`. If the request fails because another user has changed the record, `news` holds that
 * user's step, and `onNews` is called with its id.
 */
export function useStepOfAnotherUser(onNews: (seen: string) => void) {
  const news = shallowRef<HistoryEntry>()

  async function noticing<Answer>(sending: Promise<Answer>): Promise<Answer> {
    try {
      return await sending
    } catch (error) {
      if (error instanceof ChangedByOthersError) {
        news.value = entryOf(error.news)
        onNews(error.news.id)
      }
      throw error
    }
  }
  return { news, noticing }
}
