import type { Store } from '../store/store'
import { accounts, contractors, memberships, organisations, OrgType, projects } from './records'

const contractorSide: readonly OrgType[] = [OrgType.mainContractor, OrgType.subcontractor]

interface Wanted {
  /** Searches the people of this group and of the firms that work for it. */
  TopOrgID: string
  /** A part of the person's name. */
  name?: string | null
  /** Only people who work on this project. */
  ProID?: string
  orgTypes?: readonly number[]
  /** Leaves out contractors and subcontractors of other firms. Doesn't limit owners and supervisors. */
  firms?: readonly string[]
}

/** Ids of the organisations that work on a project: the owner's project office and the firms. */
function organisationsOf(store: Store, ProID: string): Set<string> {
  const office = store.table(projects).get(ProID)?.OrgID
  const firms = store
    .table(contractors)
    .where({ ProID })
    .map(({ OrgID }) => OrgID)
  return new Set(office ? [office, ...firms] : firms)
}

/** People in the form that the account searches return. A person in several organisations is listed once. */
export function findPeople(store: Store, { TopOrgID, name, ProID, orgTypes, firms }: Wanted) {
  const places = ProID === undefined ? null : organisationsOf(store, ProID)
  const people = store
    .table(memberships)
    .where({ TopOrgID })
    .flatMap(({ AccountID, OrgID, PostName }) => {
      const account = store.table(accounts).get(AccountID)
      const organisation = store.table(organisations).get(OrgID)
      if (!account?.UserName.includes(name ?? '') || !organisation || places?.has(OrgID) === false) return []
      const { OrgType: type, name: OrgName } = organisation
      if (orgTypes && !orgTypes.includes(type)) return []
      if (firms?.length && contractorSide.includes(type) && !firms.includes(OrgID)) return []
      const { UserName: AccountName, Mobile: Phone, HeadImg } = account
      return [{ AccountID, AccountName, Phone, HeadImg, OrgID, OrgName, OrgType: type, PostName }]
    })
  return [...new Map(people.reverse().map((person) => [person.AccountID, person])).values()].reverse()
}
