import { thumbnailOf } from '@/app/objectStorage'
import { type Page, paged, request } from '@/app/request/actions'
import type { DateRange } from '@/native/dateRanges'
import { formatDate, timeText } from '@/utils'

export interface BusinessType {
  BusinessTypeID: string
  BusinessTypeName: string
}

/** Somebody's place in the ranking. */
export interface RankedAccount {
  AccountID: string
  AccountName: string
  OrgName: string
  /** 1 is the first place. */
  AccountRank: number
  TotalScore: number
  /** An address that a picture can show; empty when there is none. */
  HeadImg: string
}

export interface RoleRule {
  RoleID: string
  RoleName: string
  BusinessTypeList: (BusinessType & { TotalScore: number; ScoringItem: string })[]
}

export interface BusinessTotal extends BusinessType {
  TotalCount: number
  TotalScore: number
}

export interface PointsReport {
  TotalCount: number
  TotalScore: number
  RecordList: BusinessTotal[]
}

export interface ScoreRecord {
  AccountScoreRecordID: string
  /** "yyyy.MM.dd" */
  CreateTime: string
  BusinessTypeName: string
  /** 1: points added. 2: taken away. */
  Flag: number
  Score: number
}

/** As the server wants a term: "yyyy/MM/dd hh:mm:ss". */
export interface Period {
  BeginTime: string
  EndTime: string
}

export interface RankingContent extends Period {
  /** Null: all together. */
  BusinessTypeID: string | null
}

export interface ScoreContent {
  CreateTimeStart: string
  CreateTimeEnd: string
  AccountID: string
  OrderBy: 'CreateTime desc'
}

type PageOf<Content> = Page & { PostContent: Content }

const momentOf = (date: Date) => formatDate(date, 'yyyy/MM/dd hh:mm:ss')

export const periodOf = ({ startDate, endDate }: DateRange): Period => ({
  BeginTime: momentOf(startDate),
  EndTime: momentOf(endDate),
})

const withPicture = <T extends Partial<Pick<RankedAccount, 'HeadImg'>>>(place: T): T => ({
  ...place,
  HeadImg: place.HeadImg && thumbnailOf(place.HeadImg),
})

export const IntegralBusinessTypeSettingGetBusinessTypeList = request<BusinessType[]>(
  'IntegralBusinessTypeSettingGetBusinessTypeList',
)

const getRules = request<RoleRule[] | null>('IntegralBusinessTypeSettingGetRoleBusinessTypeRule')

export const IntegralBusinessTypeSettingGetRoleBusinessTypeRule = async () => (await getRules()) ?? []

const getRanking = paged<RankingContent, RankedAccount>('IntegralAccountScoreRecordGetRankPage')

export async function IntegralAccountScoreRecordGetRankPage({ PostContent, ...page }: PageOf<RankingContent>) {
  const answer = await getRanking(PostContent, page)
  return { ...answer, Items: answer.Items.map(withPicture) }
}

const getOwnPlace = request<RankedAccount | null, { PostContent: RankingContent }>(
  'IntegralAccountScoreRecordGetAccountRank',
)

/** The user's own place; an empty record when he has none. */
export async function IntegralAccountScoreRecordGetAccountRank(fields: {
  PostContent: RankingContent
}): Promise<Partial<RankedAccount>> {
  const place = await getOwnPlace(fields)
  return place ? withPicture(place) : {}
}

/** The user's own points by business; null for a period without any. */
export const IntegralAccountScoreRecordGetBusinessTypeScore = request<PointsReport | null, { PostContent: Period }>(
  'IntegralAccountScoreRecordGetBusinessTypeScore',
)

const getScores = paged<ScoreContent, ScoreRecord>('IntegralAccountScoreRecordGetPage')

/** The single scores of an account. */
export async function IntegralAccountScoreRecordGetPage({ PostContent, ...page }: PageOf<ScoreContent>) {
  const answer = await getScores(PostContent, page)
  const Items = answer.Items.map((record) => ({ ...record, CreateTime: timeText(record.CreateTime, 'yyyy.MM.dd') }))
  return { ...answer, Items }
}
