import { action, createPagedResult, throwRefusal, Reply } from '../../action'
import { findPeople } from '../../company/directory'
import { accounts, memberships, OrgType, participants } from '../../company/records'
import { signIns } from '../../company/signIns'

/** Always succeeds: requests with an expired login are refused before. */
export const CheckLogin = action(() => true)

/** Registers the phone for messages to this user. Earlier users of the phone get none there any more. */
export const ClientIDLogin = action<string>(({ content: clientID, asker, store }) => {
  if (typeof clientID !== 'string' || !clientID) throwRefusal('缺少推送标识')
  const table = store.table(signIns)
  for (const other of table.where({ clientID })) table.update(other.SignInID, { clientID: '' })
  table.update(asker.signIn.SignInID, { clientID })
})

/** Changes the user's own head picture, also in the lists of people on his projects. */
export const Update = action<{ headimg: string }>(({ content, asker, store }) => {
  const { headimg } = content
  if (typeof headimg !== 'string' || !headimg) throwRefusal('缺少头像')
  const AccountID = asker.account.ID
  store.table(accounts).update(AccountID, { HeadImg: headimg })
  const places = store.whole.table(participants)
  for (const { ParticipantsID } of places.where({ AccountID })) places.update(ParticipantsID, { headimg })
})

interface Search {
  username?: string
  UserName?: string
  ProID?: string
  ProjectID?: string
  OrgType?: number
  OrgTypeList?: number[]
  PartyBIDList?: string[]
}

/** Creates an action that searches people. Some pages use other names for a field, e.g. `username` for `UserName`. */
const search = (ownerOnly = false) =>
  action<Search>(({ content, page, store, asker }) =>
    createPagedResult(
      findPeople(store, {
        TopOrgID: asker.organisation.TopOrgID,
        name: content.username ?? content.UserName,
        ProID: content.ProID ?? content.ProjectID,
        orgTypes: ownerOnly
          ? [OrgType.owner]
          : (content.OrgTypeList ?? (content.OrgType ? [content.OrgType] : undefined)),
        firms: content.PartyBIDList,
      }),
      page,
    ),
  )

export const GetPageAccount = search()
export const GetPageAccountByModel = search()
export const GetAccountByConditon = search()
export const GetAppAccountByConditon = search()
export const GetProAccountByConditonPage = search()
export const GetAllAccountByA = search(true)

/** Returns the phone number as `Msg`; an empty text for people outside the user's group. */
export const GetAccountPhone = action<string>(
  ({
    content: AccountID,
    store,
    asker: {
      organisation: { TopOrgID },
    },
  }) => {
    const isKnown = store.table(memberships).where({ AccountID, TopOrgID }).length > 0
    return new Reply({ Msg: isKnown ? (store.table(accounts).get(AccountID)?.Mobile ?? '') : '' })
  },
)
