import { beforeEach, describe, expect, it } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { worksForOwner } from '@/config/organisations'
import { checkAuthCode, signedInUser, tabPermissionOf, type UserRecord } from './permissions'

const userWith = (OrgType: unknown, ...codes: string[]) =>
  ({ ID: 'u1', AuthList: codes.map((AuthorityCode) => ({ AuthorityCode })), OrgModel: { OrgType } }) as UserRecord

it.each([
  [3, ['800101'], { home: true, report: false }],
  [3, ['800109'], { home: false, report: true }],
  [5, ['800110'], { home: false, report: true }],
  [4, ['800109'], { home: false, report: false }],
  [1, [], { home: false, report: false }],
  ['3', ['800109'], { home: false, report: true }],
])('a user of organisation type %s with the codes %j gets the optional tabs %j', (orgType, codes, permission) => {
  expect(tabPermissionOf(userWith(orgType, ...codes))).toEqual(permission)
})

it("recognises the owner's organisation type as number and as text", () => {
  expect([3, '3', 4, undefined].map((OrgType) => worksForOwner(userWith(OrgType)))).toEqual([true, true, false, false])
})

it('a user without an organisation gets one without type and id', () => {
  memoryPhone.storage.set('UserInfo', '{"ID":"u1","OrgModel":null}')
  const { OrgType, id } = signedInUser()!.OrgModel
  // An empty id would match records that name no company.
  expect([OrgType, id]).toEqual([undefined, undefined])
})

describe('checkAuthCode', () => {
  beforeEach(() => memoryPhone.storage.set('UserInfo', JSON.stringify(userWith(3, '800150'))))

  it.each([
    ['800150', true],
    ['1,800150', true],
    ['1, 800150', false],
    ['8001', false],
    ['', false],
    [undefined, false],
  ])('returns for the codes %j: %s', (codes, answer) => {
    expect(checkAuthCode(codes)).toBe(answer)
  })

  it('compares codes as text', () => {
    memoryPhone.storage.set('UserInfo', '{"AuthList":[{"AuthorityCode":800150}]}')
    expect(checkAuthCode('800150')).toBe(true)
  })

  it.each([null, '{damaged'])('returns false when the stored user is %s', (text) => {
    if (text === null) memoryPhone.storage.remove('UserInfo')
    else memoryPhone.storage.set('UserInfo', text)
    expect(checkAuthCode('800150')).toBe(false)
  })
})
