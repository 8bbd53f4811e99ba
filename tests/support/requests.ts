import { randomUUID } from 'node:crypto'
import type { ResponseObject } from '../../server/envelope'
import { samplePassword } from '../../server/start'
import type { RequestFields } from '../../src/app/request/requestObject'
import type { ApprovalFlowNode } from '../../src/services/workflow/records'

async function post<Content>(address: string, fields: object) {
  const response = await fetch(address, { method: 'POST', body: JSON.stringify(fields) })
  return (await response.json()) as Omit<ResponseObject, 'PostContent'> & { PostContent: Content }
}

/** Signs a user in without a phone. Returns a function that sends requests in his name. */
export async function signInWithoutPhone(url: string, UserName: string) {
  const PostContent = { UserName, Password: samplePassword }
  const { Msg: Token } = await post(`${url}/MORV.Api.Login/Account/VENAPPLogin`, { PostContent })
  return <Content>(action: string, content: unknown = null) =>
    post<Content>(`${url}/MORV.Api.Admin/${action}`, { Token, PostContent: content, saveLocalTime: randomUUID() })
}

export type RequestSender = Awaited<ReturnType<typeof signInWithoutPhone>>

export interface Participant {
  node: ApprovalFlowNode
  /** Each request is a new record, unless `fields` has the `saveLocalTime` of an earlier one. */
  ask<Content>(action: string, content?: unknown, fields?: RequestFields): ReturnType<typeof post<Content>>
}

/** Signs in a user who takes part in approvals. `node` names him as a step of an approval. */
export async function signInParticipant(url: string, UserName: string): Promise<Participant> {
  const { Msg: Token, PostContent: user } = await post<{ ID: string; UserName: string }>(
    `${url}/MORV.Api.Login/Account/VENAPPLogin`,
    { PostContent: { UserName, Password: samplePassword } },
  )
  return {
    node: { AccountID: user.ID, AccountName: user.UserName },
    ask: (action, PostContent, { saveLocalTime = randomUUID(), ...fields } = {}) =>
      post(`${url}/MORV.Api.Admin/${action}`, {
        Token,
        PostContent,
        saveLocalTime,
        PageNumber: 1,
        PageSize: 200,
        ...fields,
      }),
  }
}
