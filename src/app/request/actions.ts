import type { EndpointKey } from '@/config/requestUrl'
import { type PagedResult, post } from '.'
import type { RequestFields } from './requestObject'

export type Page = Required<Pick<RequestFields, 'PageNumber' | 'PageSize'>>

/**
 * An action of the server, as one line of its service: `export const GetPlan = action<string, Plan>('GetPlan')` takes
 * what goes to the server as `PostContent`, and answers the server's `PostContent`. For an action without a content:
 * `action<void, Plan[]>(…)`. A second argument lays further fields over the request.
 */
export const action =
  <Content, Answer = unknown>(key: EndpointKey) =>
  async (PostContent: Content, fields?: RequestFields): Promise<Answer> =>
    (await post<Answer>(key, { ...fields, ...(PostContent !== undefined && { PostContent }) })).PostContent

/** An action that answers a whole list; where there is nothing, a server may send none. */
export const listOf =
  <Content, Row>(key: EndpointKey) =>
  async (PostContent: Content): Promise<Row[]> =>
    (await action<Content, Row[] | null>(key)(PostContent)) ?? []

/** An action whose callers bring the whole request: `GetList({ PostContent, PageNumber })`. */
export const request =
  <Answer, Fields extends RequestFields = RequestFields>(key: EndpointKey) =>
  async (fields?: Fields): Promise<Answer> =>
    (await post<Answer>(key, fields)).PostContent

/** Where there is nothing, the list itself may be missing. */
export type PageAnswer<Row> = Omit<PagedResult<Row>, 'Items'> & { Items: Row[] | null }

export const EMPTY = { Items: [], CurrentPage: 1, TotalPages: 1, TotalItems: 0 }

/**
 * An action that answers page by page. Where there is nothing, a server may send no content at all. With `byTotal` there
 * is more as long as the total isn't reached, whatever the answer says of its pages.
 */
export const paged =
  <Content, Row>(key: EndpointKey, { byTotal = false } = {}) =>
  async (PostContent: Content, page: Page, Callback?: unknown): Promise<PagedResult<Row>> => {
    const fields = { ...page, PostContent, ...(Callback !== undefined && { Callback }) }
    const answer = (await post<PageAnswer<Row> | null>(key, fields)).PostContent
    if (!answer) return EMPTY
    if (!answer.Items && answer.TotalItems) throw new Error(`${key} answered no list`)
    const found = { ...answer, Items: answer.Items ?? [] }
    if (!byTotal) return found
    return { ...found, CurrentPage: page.PageNumber, TotalPages: Math.ceil(answer.TotalItems / page.PageSize) }
  }
