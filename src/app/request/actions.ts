import type { EndpointKey } from '@/config/requestUrl'
import { type PagedResult, post } from '.'
import type { RequestFields } from './requestObject'

export type PagingFields = Required<Pick<RequestFields, 'PageNumber' | 'PageSize'>>

/**
 * Creates the function that calls an action of the server: `const GetPlan = serverAction<string, Plan>('GetPlan')`. The
 * function sends its argument as `PostContent` and returns the `PostContent` of the response. `fields` are further
 * fields of the request. An action without content is a `serverAction<void, Plan[]>(…)`.
 */
export const serverAction =
  <Content, Answer = unknown>(key: EndpointKey) =>
  async (PostContent: Content, fields?: RequestFields): Promise<Answer> =>
    (await post<Answer>(key, { ...fields, ...(PostContent !== undefined && { PostContent }) })).PostContent

/** Creates the function for an action that returns a whole list; null from the server becomes an empty list. */
export const listAction =
  <Content, Row>(key: EndpointKey) =>
  async (PostContent: Content): Promise<Row[]> =>
    (await serverAction<Content, Row[] | null>(key)(PostContent)) ?? []

/** Creates the function for an action whose callers pass all request fields: `GetList({ PostContent, PageNumber })`. */
export const wholeRequestAction =
  <Answer, Fields extends RequestFields = RequestFields>(key: EndpointKey) =>
  async (fields?: Fields): Promise<Answer> =>
    (await post<Answer>(key, fields)).PostContent

/** One page of a list. For an empty list the server may send null as `Items`. */
export type PagedListResponse<Row> = Omit<PagedResult<Row>, 'Items'> & { Items: Row[] | null }

export const EMPTY_LIST_PAGE = { Items: [], CurrentPage: 1, TotalPages: 1, TotalItems: 0 }

/**
 * Creates the function for an action that returns a list page by page. A response without content is an empty page.
 * With `byTotal` the number of pages is calculated from `TotalItems`, whatever the server sends as `TotalPages`.
 */
export const pagedAction =
  <Content, Row>(key: EndpointKey, { byTotal = false } = {}) =>
  async (PostContent: Content, page: PagingFields, Callback?: unknown): Promise<PagedResult<Row>> => {
    const fields = { ...page, PostContent, ...(Callback !== undefined && { Callback }) }
    const answer = (await post<PagedListResponse<Row> | null>(key, fields)).PostContent
    if (!answer) return EMPTY_LIST_PAGE
    if (!answer.Items && answer.TotalItems) throw new Error(`${key} answered no list`)
    const found = { ...answer, Items: answer.Items ?? [] }
    if (!byTotal) return found
    return { ...found, CurrentPage: page.PageNumber, TotalPages: Math.ceil(answer.TotalItems / page.PageSize) }
  }
