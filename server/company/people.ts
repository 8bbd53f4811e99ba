import type { Store } from '../store/store'
import { hashPassword } from './passwords'
import { sampleAccounts, samplePassword } from './plan'
import {
  accounts,
  type Contractor,
  contractors,
  memberships,
  type Organisation,
  organisations,
  OrgType,
  participants,
  type Role,
  sampleId,
  NO_ID,
} from './records'

const surnames = [
  '陈C',
  '李L',
  '王W',
  '张Z',
  '刘L',
  '杨Y',
  '黄H',
  '赵Z',
  '吴W',
  '徐X',
  '孙S',
  '马M',
  '朱Z',
  '胡H',
  '郭G',
  '罗L',
]
const givenNames = ['伟', '晓东', '丽华', '志强', '磊', '海燕', '国平', '雨欣', '俊杰', '春梅', '浩', '永福', '思远']

/** The role and the posts of the people who are generated for an organisation, beside the sample accounts. */
function staffOf(organisation: Organisation): { role: Role; posts: string[] } {
  switch (organisation.OrgType) {
    case OrgType.supervisor:
      return { role: 'supervisor', posts: ['总监理工程师', '专业监理工程师', '监理员'] }
    case OrgType.mainContractor:
      return { role: 'contractor', posts: ['项目经理', '质量员', '安全员', '施工员'] }
    case OrgType.subcontractor:
      return { role: 'subcontractor', posts: ['现场负责人', '班组长'] }
    case OrgType.owner:
  }
  if (organisation.parentid === NO_ID) return { role: 'groupManager', posts: ['质量总监', '设计总监'] }
  if (organisation.parentid === organisation.TopOrgID)
    return { role: 'regionManager', posts: ['区域总经理', '区域质量经理'] }
  return { role: 'siteEngineer', posts: ['项目总经理', '土建工程师', '安装工程师', '精装工程师'] }
}

export function addSamplePeople(store: Store): void {
  // One hash for all sample accounts, which share their password: each hash takes long on purpose.
  const passwordHash = hashPassword(samplePassword)
  for (const { name, letter, mobile, places } of sampleAccounts) {
    const id = addAccount(store, passwordHash, name, letter, mobile)
    for (const { group, organisation, role, post } of places) {
      join(store, id, organisationId(group, organisation), role, post)
    }
  }
  addStaff(store, store.table(organisations).all(), passwordHash)
}

const addAccount = (store: Store, passwordHash: string, name: string, firstletter: string, mobile: string) =>
  store.table(accounts).put({
    ID: sampleId(`account ${mobile}`),
    UserName: name,
    Mobile: mobile,
    HeadImg: '',
    IsRealName: !mobile.endsWith('3'),
    AccountLevelEnum: 1,
    firstletter,
    passwordHash,
  }).ID

/**
 * Adds people to each of these organisations. Their names and phone numbers are derived from a counter that begins at
 * `number`.
 */
export function addStaff(store: Store, places: readonly Organisation[], passwordHash: string, number = 0): void {
  for (const organisation of places) {
    const { role, posts } = staffOf(organisation)
    for (const post of posts) {
      const surname = surnames[number % surnames.length] ?? ''
      const name = surname.slice(0, -1) + givenNames[number % givenNames.length]
      const id = addAccount(store, passwordHash, name, surname.slice(-1), `139${String(++number).padStart(8, '0')}`)
      join(store, id, organisation.id, role, post)
    }
  }
}

/** Adds 5000 people to the owner's office of the first project. */
export function addManyPeople(store: Store): void {
  const [office] = store
    .table(organisations)
    .all()
    .filter(({ name }) => name === '滨江澜庭项目部')
  if (!office) throw new Error('The sample company has no project office')
  const passwordHash = hashPassword(samplePassword)
  store.change(() =>
    Array.from({ length: 5000 }, (_, number) => {
      const surname = surnames[number % surnames.length]!
      const Mobile = `137${String(number).padStart(8, '0')}`
      const { ID } = store.table(accounts).put({
        ID: sampleId(`account ${Mobile}`),
        Mobile,
        passwordHash,
        HeadImg: '',
        IsRealName: true,
        AccountLevelEnum: 1,
        UserName: `${surname.slice(0, -1)}${givenNames[number % givenNames.length]}${number}`,
        firstletter: surname.slice(-1),
      })
      join(store, ID, office.id, 'siteEngineer', '土建工程师')
    }),
  )
}

export function organisationId(group: string, name: string): string {
  return sampleId(`organisation ${group} ${name}`)
}

/** Makes an account a member of an organisation. If that is a firm, he also becomes a participant of its projects. */
function join(store: Store, AccountID: string, OrgID: string, role: Role, PostName: string): void {
  const organisation = store.table(organisations).get(OrgID)
  if (!organisation) throw new Error(`The sample company has no organisation for ${PostName}`)
  store.table(memberships).put({
    MembershipID: sampleId(`membership ${AccountID} ${OrgID}`),
    AccountID,
    OrgID,
    TopOrgID: organisation.TopOrgID,
    role,
    PostName,
  })
  for (const place of store.table(contractors).where({ OrgID })) addParticipant(store, place, AccountID, PostName)
}

function addParticipant(store: Store, place: Contractor, AccountID: string, PostName: string): void {
  const account = store.table(accounts).get(AccountID)
  if (!account) return
  const { ContractorsID, ContractorsName, ProID, OrgID } = place
  store.table(participants).put({
    ParticipantsID: sampleId(`participant ${ContractorsID} ${AccountID}`),
    AccountID,
    ParticipantsName: account.UserName,
    Phone: account.Mobile,
    headimg: account.HeadImg,
    firstletter: account.firstletter,
    ContractorsID,
    ProID,
    OrgID,
    OrgName: ContractorsName,
    OrgType: place.OrgType,
    PostName,
  })
}
