import type { ResponseObject } from '../../server/envelope'
import { samplePassword } from '../../server/start'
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
    post<Content>(`${url}/MORV.Api.Admin/${action}`, { Token, PostContent: content })
}

export type RequestSender = Awaited<ReturnType<typeof signInWithoutPhone>>

export interface Participant {
  node: ApprovalFlowNode
  ask<Content>(action: string, content?: unknown, fields?: object): ReturnType<typeof post<Content>>
}

/** Signs in a user who takes part in approvals. `node` names him as a step of an approval. */
export async function signInParticipant(url: string, UserName: string): Promise<Participant> {
  const { Msg: Token, PostContent: user } = await post<{ ID: string; UserName: string }>(
    `${url}/MORV.Api.Login/Account/VENAPPLogin`,
    { PostContent: { UserName, Password: samplePassword } },
  )
  return {
    node: { AccountID: user.ID, AccountName: user.UserName },
    ask: (action, content, fields) =>
      post(`${url}/MORV.Api.Admin/${action}`, { Token, PostContent: content, PageNumber: 1, PageSize: 200, ...fields }),
  }
}
