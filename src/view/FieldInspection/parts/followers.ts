import { choosePeople, choosePerson } from '@/components/choosePeople'
import { joinPeople, splitPeople } from './joinedPeople'

interface Followers {
  RetestID: string
  RetestName: string
  RetestOrgID: string
  CcAccountStr: string
  CcAccountNameStr: string
}

/**
 * Who looks at the rectified problem, and who is told of it: people of the project's organisation and of its firms.
 * Whoever assigns a problem chooses `online`, and finds nobody of the contractor's side to retest it.
 */
export function useFollowers(values: Followers, project: { ProID: string; OrgID: string }, online = true) {
  /** A draft tells its project only once it has been read. */
  const wish = () => ({ online, searchStr: [{ OrgID: project.OrgID }, { ProID: project.ProID }] as const })

  async function chooseRetester() {
    const person = await choosePerson({ ...wish(), title: '选择复验人', NoUser: online })
    if (!person) return
    values.RetestID = person.id
    values.RetestName = person.username
    values.RetestOrgID = person.OrgID ?? ''
  }

  async function chooseCopied() {
    const chosen = splitPeople(values.CcAccountStr, values.CcAccountNameStr)
    const people = await choosePeople({ ...wish(), title: '选择抄送人', chosen })
    if (people) [values.CcAccountStr, values.CcAccountNameStr] = joinPeople(people)
  }

  return { chooseRetester, chooseCopied }
}
