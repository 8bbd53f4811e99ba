import { thumbnailOf } from '@/app/objectStorage'
import { CONTRACTORS, OWNER } from '@/config/organisations'
import { NativeUtil } from '@/native'
import type { AccountRow, DepartmentAccountRow, ParticipantRow, PeopleRequest, PersonRecord } from '@/services/people'

const LEFT_OUT = [...CONTRACTORS, 6]

/** Numbers that the phone's tables keep come back as numbers. */
const text = (value: unknown) => (value === null || value === undefined ? '' : String(value))

export const headPicture = (address?: string | null) => thumbnailOf(address) || undefined

/** Sets the person's picture, where the phone has it. */
export async function findHead(person: PersonRecord) {
  const [row] = await NativeUtil.findImageSource(person.headimg ?? person.HeadImg)
  if (row?.thumbnail) person.url = NativeUtil.transformUriToPlusLocal(row.thumbnail)
}

export const staffMember = (row: { id: string; username: string; mphone?: string }): PersonRecord => ({
  ...row,
  username: text(row.username),
  mphone: text(row.mphone),
  OrgType: OWNER,
})

export const participant = (row: ParticipantRow): PersonRecord => ({
  ...row,
  id: row.AccountID,
  username: text(row.ParticipantsName),
  mphone: text(row.Phone),
})

export const departmentMember = (row: DepartmentAccountRow): PersonRecord => ({
  ...row,
  id: row.AccountID,
  username: text(row.AccountName),
})

const masked = (number: string) => (number ? `${number.slice(0, 3)}****${number.slice(-4)}` : '')

/** The searches among accounts may answer records with a person's own fields, which then hold. */
export function accountHolder(row: AccountRow, request: PeopleRequest): PersonRecord {
  const { businessDocking, coordinationStr, showPhoneNumber } = request
  const own = businessDocking ? row : {}
  const showsNumber = showPhoneNumber && (businessDocking || !coordinationStr)
  const mphone = text(own.mphone ?? row.Phone ?? row.mphone)
  return {
    ...row,
    id: text(own.id ?? row.AccountID ?? row.id),
    mphone,
    username: text(own.username ?? row.AccountName ?? row.username),
    ...(!businessDocking && { url: headPicture(row.HeadImg) }),
    phoneHideText: showsNumber ? masked(mphone) : '',
  }
}

export const withoutContractors = (people: readonly PersonRecord[]) =>
  people.filter(({ OrgType }) => !LEFT_OUT.includes(Number(OrgType)))
