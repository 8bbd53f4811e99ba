import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import { callPhoneNumber } from '@/components/Callphone/dial'
import { returnResultTo, useConfirmButton } from '@/components/chooser'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import type { PeopleRequest, PersonRecord } from '@/services/people'

/** Openers store the request as an object or as JSON text. */
function readRequest(): PeopleRequest {
  const left = NativeUtil.session<PeopleRequest | string>('peopleNews')
  return (typeof left === 'string' ? (JSON.parse(left) as PeopleRequest | null) : left) ?? {}
}

/** Returns why the person may not be chosen, or an empty text if he may. */
export function whyPersonNotAllowed({ id }: PersonRecord, { noCreater, NoUser }: PeopleRequest): string {
  if (noCreater && id === signedInUser()?.ID) return '不可以选择与创建人相同人员'
  return NoUser === id ? '验收人与创建人不可以相同' : ''
}

export interface PeopleSelection {
  request: PeopleRequest
  several: boolean
  /**
   * Returns the person to the opener, or shows why he can't be chosen. If the opener wants no choice, dials the
   * person's number.
   */
  take(person: PersonRecord, beforeAnswer?: () => void): void
  /**
   * If several people can be chosen, adds a submit button to the title bar, which returns `people` to the opener. While
   * `people` returns null, the button does nothing.
   */
  submitWith(people: () => PersonRecord[] | null): void
}

/** Reads from the opener which people can be chosen, and returns the chosen ones to it. */
export function usePeopleSelection(): PeopleSelection {
  const { path, callEvent } = useQuery({ path: 'text', callEvent: 'text' })
  const request = readRequest()
  const several = request.type === 'checkbox'
  NativeUtil.setNativeTitleText(request.title)

  function answer(people: PersonRecord[]) {
    // The opener reads the people from the session: the event carries no data.
    NativeUtil.session('selectPeopleArr', JSON.stringify(people))
    returnResultTo(request.path || path, callEvent)
  }

  return {
    request,
    several,
    take(person, beforeAnswer) {
      if (request.type !== 'radio') return void callPhoneNumber(person.mphone)
      const reason = whyPersonNotAllowed(person, request)
      if (reason) return shell.toast(reason)
      beforeAnswer?.()
      answer([person])
    },
    submitWith(people) {
      if (!several) return
      useConfirmButton('提交', () => {
        const chosen = people()
        if (chosen) answer(chosen)
      })
    },
  }
}
