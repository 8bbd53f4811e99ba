import type { Action, Call } from '../action'
import { Refusal, Reply, type ResponseObject, State } from '../envelope'
import { checkAndCleanRequestFields } from './fields'

/** The fields of a request that the server reads. Some pages send `postContent` instead of `PostContent`. */
interface RequestObject {
  Token?: unknown
  PostContent?: unknown
  postContent?: unknown
  PageNumber?: unknown
  PageSize?: unknown
  saveLocalTime?: unknown
}

export type IncomingCall = Pick<Call, 'query' | 'headers' | 'sender' | 'body' | 'store' | 'files' | 'tokenLifetime'>

/** Runs an action and puts its return value, refusal or error into a response object. */
export async function performAction(action: Action | null, incoming: IncomingCall): Promise<ResponseObject> {
  if (!action) return createResponse(State.refused, { Msg: '示例服务器暂不支持此功能' })
  try {
    const call = callOf(incoming)
    const result = await call.store.change(() => action.run(call))
    return createResponse(State.success, result instanceof Reply ? result.fields : { PostContent: result })
  } catch (error) {
    if (error instanceof Refusal) return createResponse(error.state, { Msg: error.message })
    console.error(error)
    // Such an error mostly means that the request lacks a field or has a wrong type in it.
    if (error instanceof TypeError || error instanceof SyntaxError)
      return createResponse(State.refused, { Msg: '提交的内容不完整或格式不正确' })
    return createResponse(State.serverError, {})
  }
}

export function createResponse(
  state: number,
  { Msg = '', PostContent = null, Callback = null }: Partial<ResponseObject>,
) {
  return { State: state, Msg, PostContent, Callback }
}

function callOf(incoming: IncomingCall): Call {
  const isForm = incoming.headers['content-type']?.includes('multipart/form-data')
  const sent = isForm ? {} : readRequest(incoming.body)
  const content = sent.PostContent ?? sent.postContent ?? null
  checkAndCleanRequestFields(content)
  return {
    ...incoming,
    content,
    resendKey:
      typeof sent.saveLocalTime === 'string' || typeof sent.saveLocalTime === 'number' ? sent.saveLocalTime : null,
    page: { number: countOf(sent.PageNumber, 1), size: countOf(sent.PageSize, 20) },
    token: String(sent.Token ?? incoming.query.get('token') ?? ''),
  }
}

function readRequest(body: Buffer): RequestObject {
  if (!body.length) return {}
  try {
    const sent: unknown = JSON.parse(body.toString())
    if (sent && typeof sent === 'object') return sent
  } catch {
    // Text that isn't JSON is refused below, like JSON that isn't an object.
  }
  throw new Refusal('请求格式不正确', State.refused)
}

function countOf(value: unknown, otherwise: number): number {
  const count = Math.trunc(Number(value))
  return count > 0 ? count : otherwise
}
