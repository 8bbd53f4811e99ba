import { thumbnailAddressOf } from '@/app/objectStorage'
import { CONTRACTOR_ORG_TYPES, OWNER_ORG_TYPE } from '@/config/organisations'
import { NativeUtil } from '@/native'
import type { AccountRow, DepartmentAccountRow, ParticipantRow, PeopleRequest, PersonRecord } from '@/services/people'

const LEFT_OUT = [...CONTRACTOR_ORG_TYPES, 6]

/** Converts a value to text: the phone's database returns phone numbers, and names made of digits, as numbers. */
const text = (value: unknown) => (value === null || value === undefined ? '' : String(value))

export const headPictureThumbnail = (address?: string | null) => thumbnailAddressOf(address) || undefined

/** Sets the person's `url` to his head picture, if the phone has it. */
export async function setStoredHeadPicture(person: PersonRecord) {
  const [row] = await NativeUtil.findImageSource(person.headimg ?? person.HeadImg)
  if (row?.thumbnail) person.url = NativeUtil.transformUriToPlusLocal(row.thumbnail)
}

export const personFromStaff = (row: { id: string; username: string; mphone?: string }): PersonRecord => ({
  ...row,
  username: text(row.username),
  mphone: text(row.mphone),
  OrgType: OWNER_ORG_TYPE,
})

export const personFromParticipant = (row: ParticipantRow): PersonRecord => ({
  ...row,
  id: row.AccountID,
  username: text(row.ParticipantsName),
  mphone: text(row.Phone),
})

export const personFromDepartmentAccount = (row: DepartmentAccountRow): PersonRecord => ({
  ...row,
  id: row.AccountID,
  username: text(row.AccountName),
})

const masked = (number: string) => (number ? `${number.slice(0, 3)}****${number.slice(-4)}` : '')

/**
 * Converts a row of an account search to a person. With `businessDocking`, the row may have a person's fields already,
 * which then take precedence.
 */
export function personFromAccount(row: AccountRow, request: PeopleRequest): PersonRecord {
  const { businessDocking, coordinationStr, showPhoneNumber } = request
  const own = businessDocking ? row : {}
  const showsNumber = showPhoneNumber && (businessDocking || !coordinationStr)
  const mphone = text(own.mphone ?? row.Phone ?? row.mphone)
  return {
    ...row,
    id: text(own.id ?? row.AccountID ?? row.id),
    mphone,
    username: text(own.username ?? row.AccountName ?? row.username),
    ...(!businessDocking && { url: headPictureThumbnail(row.HeadImg) }),
    phoneHideText: showsNumber ? masked(mphone) : '',
  }
}

export const withoutContractors = (people: readonly PersonRecord[]) =>
  people.filter(({ OrgType }) => !LEFT_OUT.includes(Number(OrgType)))
