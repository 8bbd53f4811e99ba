import { computed } from 'vue'
import { signedInUser } from '@/app/permissions'
import { choosePeople, choosePerson } from '@/components/choosePeople'
import { peopleNamesWithCount, peopleToTexts, peopleFromTexts } from '@/components/recordForm'
import type { AcceptanceModel } from '@/services/processAcceptance'

type People = Pick<
  AcceptanceModel,
  'AcceptanceAccountStr' | 'AcceptanceAccountNameStr' | 'CcAccountStr' | 'CcAccountNameStr'
>

interface Where {
  online: boolean
  ProID?: string
  OrgID?: string | null
}

/**
 * Lets the user choose the acceptor and the people who get a copy. `chooseAcceptor` and `chooseCopied` return true if
 * they have changed the form.
 */
export function useAcceptancePeopleChoosers(people: () => People, where: () => Where) {
  const user = signedInUser()?.ID ?? ''
  const wish = () => {
    const { online, ProID, OrgID } = where()
    return { online, searchStr: [{ OrgID: OrgID ?? '' }, { ProID }] as const }
  }

  return {
    copiedText: computed(() => {
      const { CcAccountStr, CcAccountNameStr } = people()
      return CcAccountNameStr && peopleNamesWithCount(CcAccountStr, CcAccountNameStr)
    }),
    async chooseAcceptor(): Promise<boolean> {
      const person = await choosePerson({
        title: '选择验收人',
        event: 'SELECT_PARTYA',
        NoUser: user,
        checkerValue: people().AcceptanceAccountStr,
        ...wish(),
      })
      if (!person || person.id === people().AcceptanceAccountStr) return false
      Object.assign(people(), { AcceptanceAccountStr: person.id, AcceptanceAccountNameStr: person.username })
      return true
    },
    async chooseCopied(): Promise<boolean> {
      const { CcAccountStr: ids, CcAccountNameStr: names } = people()
      const chosen = peopleFromTexts(ids, names)
      const copied = await choosePeople({ title: '选择抄送人', event: 'PEOPLE_SUBMIT', chosen, ...wish() })
      if (!copied) return false
      const [CcAccountStr, CcAccountNameStr] = peopleToTexts(copied)
      Object.assign(people(), { CcAccountStr, CcAccountNameStr })
      return true
    },
  }
}
