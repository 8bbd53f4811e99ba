import { EventUtil, type EventRecord } from '@/app/events'
import { isFileFailure } from '@/app/objectStorage/failure'
import { refusalOf } from '@/app/request'
import { useEvent } from '@/app/useEvent'

/**
 * A record whose answer got lost may have arrived. Whoever then goes back must find it on the page behind the form, or he
 * would enter it once more. Takes how the record is sent, and answers the same.
 */
export function useLostAnswer<Given extends unknown[], Answer>(
  send: (...given: Given) => Promise<Answer>, tellOpener: () => void,
): (...given: Given) => Promise<Answer> {
  let isLost = false

  useEvent(EventUtil.ENUMS.BACK_BUTTON, (event: EventRecord) => {
    if (!isLost || event.__isPreventDefault) return
    isLost = false
    event.preventDefault()
    tellOpener()
  })

  return async (...given) => {
    try {
      const answer = await send(...given)
      isLost = false
      return answer
    } catch (error) {
      // A refusal says nothing of the attempt before it.
      isLost ||= !refusalOf(error) && !isFileFailure(error)
      throw error
    }
  }
}
