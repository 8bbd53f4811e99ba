import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import { dial } from '@/components/Callphone/dial'
import { answerTo, useConfirm } from '@/components/chooser'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import type { PeopleRequest, PersonRecord } from '@/services/people'

/** Pages leave the request as a record or as the text of one. */
function readRequest(): PeopleRequest {
  const left = NativeUtil.session<PeopleRequest | string>('peopleNews')
  return (typeof left === 'string' ? (JSON.parse(left) as PeopleRequest | null) : left) ?? {}
}

/** Why somebody may not be chosen; empty when nothing is against it. */
export function refusal({ id }: PersonRecord, { noCreater, NoUser }: PeopleRequest): string {
  if (noCreater && id === signedInUser()?.ID) return '不可以选择与创建人相同人员'
  return NoUser === id ? '验收人与创建人不可以相同' : ''
}

export interface PeopleQuestion {
  request: PeopleRequest
  several: boolean
  /** Answers with the person, unless that one may not be chosen; calls a person of the phone book. */
  take(person: PersonRecord, beforeAnswer?: () => void): void
  /** The title bar's button hands over these people; null while that isn't possible yet. */
  submitWith(people: () => PersonRecord[] | null): void
}

/** What the page below wants to know, and the ways to answer it. */
export function usePeopleQuestion(): PeopleQuestion {
  const { path, callEvent } = useQuery({ path: 'text', callEvent: 'text' })
  const request = readRequest()
  const several = request.type === 'checkbox'
  NativeUtil.setNativeTitleText(request.title)

  function answer(people: PersonRecord[]) {
    // The event comes bare: the page that hears it finds the people here.
    NativeUtil.session('selectPeopleArr', JSON.stringify(people))
    answerTo(request.path || path, callEvent)
  }

  return {
    request,
    several,
    take(person, beforeAnswer) {
      if (request.type !== 'radio') return void dial(person.mphone)
      const reason = refusal(person, request)
      if (reason) return shell.toast(reason)
      beforeAnswer?.()
      answer([person])
    },
    submitWith(people) {
      if (!several) return
      useConfirm('提交', () => {
        const chosen = people()
        if (chosen) answer(chosen)
      })
    },
  }
}
