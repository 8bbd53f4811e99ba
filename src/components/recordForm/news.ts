import { shallowRef } from 'vue'
import { fillSourceHost } from '@/app/objectStorage/addresses'
import { thumbnailOf } from '@/app/objectStorage'
import type { HistoryEntry } from '@/components/detail'
import { type Happening, Overtaken } from '@/sync/seen'
import { timeText } from '@/utils'

const entryOf = ({ id, kind, CreaterName, CreateTime, text, pictures = [] }: Happening): HistoryEntry => ({
  id,
  kind,
  author: CreaterName ?? '',
  time: timeText(CreateTime),
  text,
  pictures: pictures.map((address) => ({ thumbnail: thumbnailOf(address), path: fillSourceHost(address) })),
})

/** What somebody else did to the record while its user was about to decide: he sees it first, and decides anew. */
export function useOthersStep(onNews: (seen: string) => void) {
  const news = shallowRef<HistoryEntry>()

  async function noticing<Answer>(sending: Promise<Answer>): Promise<Answer> {
    try {
      return await sending
    } catch (error) {
      if (error instanceof Overtaken) {
        news.value = entryOf(error.news)
        onNews(error.news.id)
      }
      throw error
    }
  }
  return { news, noticing }
}
