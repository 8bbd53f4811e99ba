import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { UserRecord } from './company/signIns'
import { State, type ResponseObject } from './envelope'
import { type SampleServer, samplePassword, startServer } from './start'

const [engineer, clerk, ofTwoGroups] = ['13800000001', '13800000007', '13800000008']

let server: SampleServer

beforeEach(async () => {
  server = await startServer({ port: 0, test: true })
})

afterEach(async () => {
  await server.close()
})

async function post(action: string, fields: object): Promise<ResponseObject> {
  const response = await fetch(`${server.url}/${action}`, { method: 'POST', body: JSON.stringify(fields) })
  return (await response.json()) as ResponseObject
}

const signIn = (UserName: string, more: object = {}) =>
  post('MORV.Api.Login/Account/VENAPPLogin', { PostContent: { UserName, Password: samplePassword, ...more } })
const renew = (ENS: unknown, UserName = engineer) =>
  post('MORV.Api.Login/Account/VENAPPENSLogin', { PostContent: { UserName, ENS } })
const check = (Token?: string) => post('MORV.Api.Admin/Account/CheckLogin', { Token })

describe('signing in', () => {
  it('answers the token, the renewal credential and the user with his rights', async () => {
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
  ])('refuses %s with a message', async (_, number, more) => {
    expect(await signIn(number, more)).toMatchObject({ State: State.refused, Msg: expect.stringMatching(/./) })
  })

  it('asks a user of two groups for the group first', async () => {
    const { PostContent, Callback } = await signIn(ofTwoGroups)
    expect(PostContent).toBeNull()
    const groups = Callback as { ID: string; Name: string }[]
    expect(groups).toHaveLength(2)
    const { PostContent: user } = await signIn(ofTwoGroups, { TopOrgID: groups[1]?.ID })
    expect((user as UserRecord).OrgModel.TopOrgID).toBe(groups[1]?.ID)
  })

  it('lets nobody act who may not sign in', async () => {
    const { Msg, PostContent } = await signIn(clerk)
    expect((PostContent as UserRecord).AuthList).not.toContainEqual({ AuthorityCode: '8001' })
    expect(await check(Msg)).toMatchObject({ State: State.forbidden })
  })
})

describe('renewing a login', () => {
  it('replaces an expired token, with a credential that changes', async () => {
    const { Msg, Callback } = await signIn(engineer)
    server.expireTokens()
    expect(await check(Msg)).toMatchObject({ State: State.loginExpired })
    const renewed = await renew(Callback)
    expect(renewed.Callback).not.toBe(Callback)
    expect(await check(renewed.Msg)).toMatchObject({ State: State.success })
    expect(await renew(renewed.Callback, clerk)).toMatchObject({ State: State.refused })
  })

  it('accepts the credential before the latest, whose answer may have been lost, but no older one', async () => {
    const { Callback: first } = await signIn(engineer)
    const second = await renew(first)
    expect(await renew(first)).toMatchObject({ State: State.success, Msg: second.Msg, Callback: second.Callback })
    server.expireTokens()
    const late = await renew(first)
    expect(late.Callback).toBe(second.Callback)
    expect(await check(late.Msg)).toMatchObject({ State: State.success })
    await renew(second.Callback)
    expect(await renew(first)).toMatchObject({ State: State.refused })
  })

  it('ends with signing out, even with an expired token', async () => {
    const { Msg: Token, Callback } = await signIn(engineer)
    server.expireTokens()
    const signOut = () => post('MORV.Api.Login/Account/VENAPPLogOut', { Token })
    expect(await signOut()).toMatchObject({ State: State.success })
    expect(await renew(Callback)).toMatchObject({ State: State.refused })
    expect(await signOut()).toMatchObject({ State: State.alreadyHandled })
  })
})

describe('a new password', () => {
  const account = (action: string, fields: object) => post(`MORV.Api.Login/Account/${action}`, fields)
  const sentCode = async () => {
    vi.spyOn(console, 'log').mockReturnValueOnce()
    await account('GetForgetPasswordPassCode', { PostContent: engineer })
    const [sent] = (await (await fetch(`${server.url}/_test/codes`)).json()) as { code: string }[]
    return sent!.code
  }

  it('takes the code of a text message, once, and ends every login', async () => {
    const { Msg: Token, Callback } = await signIn(engineer)
    const PostContent = { Mobile: engineer, PassCode: await sentCode(), NewPassword: 'tower2026' }
    expect(await account('ForgetPassword', { PostContent: { ...PostContent, NewPassword: '123456' } })).toMatchObject({
      State: State.refused,
    })
    expect(await account('ForgetPassword', { PostContent })).toMatchObject({ State: State.success })
    expect(await account('ForgetPassword', { PostContent })).toMatchObject({ State: State.refused })
    expect(await check(Token)).toMatchObject({ State: State.passwordChanged })
    expect(await renew(Callback)).toMatchObject({ State: State.passwordChanged })
    expect(await signIn(engineer)).toMatchObject({ State: State.refused })
    expect(await signIn(engineer, { Password: 'tower2026' })).toMatchObject({ State: State.success })
  })

  it('replaces the old one only for whoever knows it', async () => {
    const { Msg: Token } = await signIn(engineer)
    const change = (OldPassword: string, NewPassword = 'tower2026') =>
      account('ResetPassword', { Token, PostContent: { OldPassword, NewPassword } })
    expect(await change('site2025')).toMatchObject({ State: State.refused })
    expect(await change(samplePassword)).toMatchObject({ State: State.success })
    expect(await check(Token)).toMatchObject({ State: State.passwordChanged })
    // The answer got lost, and he tries once more.
    expect(await change(samplePassword)).toMatchObject({ State: State.success })
    expect(await change(samplePassword, 'tower2027')).toMatchObject({ State: State.passwordChanged })
  })
})

it('fails on request, before or after it has acted', async () => {
  const { Msg: Token, Callback } = await signIn(engineer)
  server.faults.add({ action: 'Account/VENAPPENSLogin', times: 1, after: true, cut: true })
  await expect(renew(Callback)).rejects.toThrow()
  expect(await check(Token)).toMatchObject({ State: State.loginExpired })
  expect(await renew(Callback)).toMatchObject({ State: State.success })
  server.faults.add({ times: 1, state: State.serverError })
  expect(await check(Token)).toMatchObject({ State: State.serverError })
  server.faults.vanished = true
  await expect(check(Token)).rejects.toThrow()
})
