import type { ResponseObject } from '../../server/envelope'
import { samplePassword } from '../../server/start'

async function post<Content>(address: string, fields: object) {
  const response = await fetch(address, { method: 'POST', body: JSON.stringify(fields) })
  return await response.json() as Omit<ResponseObject, 'PostContent'> & { PostContent: Content }
}

/** Somebody who sends requests without a phone. */
export async function signIn(url: string, UserName: string) {
  const PostContent = { UserName, Password: samplePassword }
  const { Msg: Token } = await post(`${url}/MORV.Api.Login/Account/VENAPPLogin`, { PostContent })
  return <Content>(action: string, content: unknown = null) =>
    post<Content>(`${url}/MORV.Api.Admin/${action}`, { Token, PostContent: content })
}

export type Ask = Awaited<ReturnType<typeof signIn>>
