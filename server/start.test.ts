/*
 * Tests login, renewal, password changes and ordered faults through real HTTP requests to a server
 * started for each test. The helpers wrap a request in its envelope and return the answered one,
 * whose State carries the outcome. A successful login puts the token in Msg and the renewal
 * credential in Callback, and the tests pass these on to later requests to see which still work.
 * Most steps depend on the state that the steps before them left on the server.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { UserRecord } from './company/signIns'
import { State, type ResponseObject } from './envelope'
import { type SampleServer, samplePassword, startServer } from './start'

const [engineer, clerk, ofTwoGroups] = ['13800000001', '13800000007', '13800000008']

let server: SampleServer

// A new server for each test, since the tests change passwords, expire tokens and order faults.
// Without a data folder it keeps nothing for the next one. Port 0 takes any free port, and test
// opens the /_test/ addresses that sentCode needs.
beforeEach(async () => {
  server = await startServer({ port: 0, test: true })
})

afterEach(async () => {
  await server.close()
})

/**
 * Does not look at the HTTP status: a refusal is read from State. If the connection is cut, fetch
 * rejects and so does this function.
 */
async function post(action: string, fields: object): Promise<ResponseObject> {
  const response = await fetch(`${server.url}/${action}`, { method: 'POST', body: JSON.stringify(fields) })
  return (await response.json()) as ResponseObject
}

/**
 * Fields in more come last, so { Password: 'site2025' } replaces the sample password.
 */
const signIn = (UserName: string, more: object = {}) =>
  post('MORV.Api.Login/Account/VENAPPLogin', { PostContent: { UserName, Password: samplePassword, ...more } })
const renew = (ENS: unknown, UserName = engineer) =>
  post('MORV.Api.Login/Account/VENAPPENSLogin', { PostContent: { UserName, ENS } })
const check = (Token?: string) => post('MORV.Api.Admin/Account/CheckLogin', { Token })

describe('signing in', () => {
  it('returns a token, a renewal credential and the user with his rights', async () => {
    const { State: state, Msg, Callback, PostContent } = await signIn(engineer)
    expect(state).toBe(State.success)
    expect(Callback).toEqual(expect.any(String))
    const user = PostContent as UserRecord
    expect(user.AuthList).toContainEqual({ AuthorityCode: '8001' })
    expect(user).not.toHaveProperty('passwordHash')
    expect(await check(Msg)).toMatchObject({ State: State.success })
  })

  it.each([
    ['a wrong password', engineer, { Password: 'site2025' }],
    ['an unknown number', '13800000099', {}],
    ['a group to which the user does not belong', engineer, { TopOrgID: 'other' }],
  ])('refuses %s, and says why', async (_, number, more) => {
    // The pattern /./ accepts any message that is not empty, so the wording may change.
    expect(await signIn(number, more)).toMatchObject({ State: State.refused, Msg: expect.stringMatching(/./) })
  })

  it('first returns the list of groups to a user of two groups', async () => {
    // Without a TopOrgID the login is not complete: PostContent is null, and Callback holds the
    // groups instead of a renewal credential.
    const { PostContent, Callback } = await signIn(ofTwoGroups)
    expect(PostContent).toBeNull()
    const groups = Callback as { ID: string; Name: string }[]
    expect(groups).toHaveLength(2)
    // Chooses the second group, so that a server which simply took the first would fail the test.
    const { PostContent: user } = await signIn(ofTwoGroups, { TopOrgID: groups[1]?.ID })
    expect((user as UserRecord).OrgModel.TopOrgID).toBe(groups[1]?.ID)
  })

  it('gives a user without the right to sign in a token that no action accepts', async () => {
    // The login itself succeeds and returns a token. The missing right 8001 shows only when the
    // token is used.
    const { Msg, PostContent } = await signIn(clerk)
    expect((PostContent as UserRecord).AuthList).not.toContainEqual({ AuthorityCode: '8001' })
    expect(await check(Msg)).toMatchObject({ State: State.forbidden })
  })
})

describe('renewing a login', () => {
  it('replaces an expired token, and the credential that was used', async () => {
    const { Msg, Callback } = await signIn(engineer)
    server.expireTokens()
    expect(await check(Msg)).toMatchObject({ State: State.loginExpired })
    const renewed = await renew(Callback)
    expect(renewed.Callback).not.toBe(Callback)
    expect(await check(renewed.Msg)).toMatchObject({ State: State.success })
    // The credential is fresh here, so the refusal is due to the other user's number.
    expect(await renew(renewed.Callback, clerk)).toMatchObject({ State: State.refused })
  })

  it('accepts the latest credential and the one before it, but no older one', async () => {
    const { Callback: first } = await signIn(engineer)
    const second = await renew(first)
    // A repeated renewal returns the same token and credential as before, so a phone that lost the
    // first response can ask again.
    expect(await renew(first)).toMatchObject({ State: State.success, Msg: second.Msg, Callback: second.Callback })
    server.expireTokens()
    // The token has expired since, so this renewal must give a working one, yet the credential
    // stays the second.
    const late = await renew(first)
    expect(late.Callback).toBe(second.Callback)
    expect(await check(late.Msg)).toMatchObject({ State: State.success })
    // Using the second credential issues a third. The first is now two steps behind and no longer
    // accepted.
    await renew(second.Callback)
    expect(await renew(first)).toMatchObject({ State: State.refused })
  })

  it('fails after signing out, even if the token had expired by then', async () => {
    const { Msg: Token, Callback } = await signIn(engineer)
    server.expireTokens()
    // Sends the expired token on purpose: it must still identify the login whose credential is to
    // end.
    const signOut = () => post('MORV.Api.Login/Account/VENAPPLogOut', { Token })
    expect(await signOut()).toMatchObject({ State: State.success })
    expect(await renew(Callback)).toMatchObject({ State: State.refused })
    expect(await signOut()).toMatchObject({ State: State.alreadyHandled })
  })
})

describe('a new password', () => {
  const account = (action: string, fields: object) => post(`MORV.Api.Login/Account/${action}`, fields)
  const sentCode = async () => {
    // Swallows one call of console.log; later calls reach the original again.
    vi.spyOn(console, 'log').mockReturnValueOnce()
    await account('GetForgetPasswordPassCode', { PostContent: engineer })
    const [sent] = (await (await fetch(`${server.url}/_test/codes`)).json()) as { code: string }[]
    return sent!.code
  }

  it('can be set once with the code of a text message, and ends every login', async () => {
    const { Msg: Token, Callback } = await signIn(engineer)
    const code = await sentCode()
    // saveLocalTime tells a repeated request from a new one: the same password and time count as a
    // repeat.
    const change = (NewPassword: string, saveLocalTime: string, PassCode = code) =>
      account('ForgetPassword', { PostContent: { Mobile: engineer, PassCode, NewPassword }, saveLocalTime })
    // Neither this refusal nor the one for a wrong code uses up the code, as the third attempt
    // succeeds with it.
    expect(await change('123456', 'first')).toMatchObject({ State: State.refused })
    expect(await change('tower2026', 'first', 'guess')).toMatchObject({ State: State.refused })
    expect(await change('tower2026', 'first')).toMatchObject({ State: State.success })
    // The same request succeeds again, since its first response may have been lost.
    expect(await change('tower2026', 'first')).toMatchObject({ State: State.success })
    // The code is used by now, so another time or another password makes this a new request, which
    // is refused.
    expect(await change('tower2026', 'second')).toMatchObject({ State: State.refused })
    expect(await change('tower2027', 'first')).toMatchObject({ State: State.refused })
    // The answer is passwordChanged and not loginExpired, so a phone can tell the two apart.
    expect(await check(Token)).toMatchObject({ State: State.passwordChanged })
    expect(await renew(Callback)).toMatchObject({ State: State.passwordChanged })
    expect(await signIn(engineer)).toMatchObject({ State: State.refused })
    expect(await signIn(engineer, { Password: 'tower2026' })).toMatchObject({ State: State.success })
  })

  it('can be set with the old password, but not with a wrong one', async () => {
    const { Msg: Token } = await signIn(engineer)
    const change = (OldPassword: string, NewPassword = 'tower2026', saveLocalTime = 'first') =>
      account('ResetPassword', { Token, PostContent: { OldPassword, NewPassword }, saveLocalTime })
    expect(await change('site2025')).toMatchObject({ State: State.refused })
    expect(await change(samplePassword)).toMatchObject({ State: State.success })
    expect(await check(Token)).toMatchObject({ State: State.passwordChanged })
    // The same request succeeds again, since its first response may have been lost.
    expect(await change(samplePassword)).toMatchObject({ State: State.success })
    // The change has ended this token too. Only an exact repeat still succeeds; a new time or
    // password gets passwordChanged.
    expect(await change(samplePassword, 'tower2026', 'second')).toMatchObject({ State: State.passwordChanged })
    expect(await change(samplePassword, 'tower2027')).toMatchObject({ State: State.passwordChanged })
  })
})

it('an ordered fault makes a request fail before or after its action has run', async () => {
  const { Msg: Token, Callback } = await signIn(engineer)
  // With after, the renewal takes effect on the server and only its response is lost. The old
  // token has therefore ended, while the old credential still works for a second try.
  server.faults.add({ action: 'Account/VENAPPENSLogin', times: 1, after: true, cut: true })
  await expect(renew(Callback)).rejects.toThrow()
  expect(await check(Token)).toMatchObject({ State: State.loginExpired })
  expect(await renew(Callback)).toMatchObject({ State: State.success })
  // Names no action, so it strikes the next request, whichever that is.
  server.faults.add({ times: 1, state: State.serverError })
  expect(await check(Token)).toMatchObject({ State: State.serverError })
  server.faults.vanished = true
  await expect(check(Token)).rejects.toThrow()
})
