import { thumbnailOf } from '@/app/objectStorage'
import { type Page, paged, request } from '@/app/request/actions'
import type { DateRange } from '@/native/dateRanges'
import { formatDate, timeText } from '@/utils'

export interface BusinessType {
  BusinessTypeID: string
  BusinessTypeName: string
}

/** An account in the ranking by score. */
export interface RankedAccount {
  AccountID: string
  AccountName: string
  OrgName: string
  /** 1 is the first place. */
  AccountRank: number
  TotalScore: number
  /** Address of the head picture; empty if the account has none. */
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
  /** 1: points were added. 2: points were deducted. */
  Flag: number
  Score: number
}

/** Times have the form "yyyy/MM/dd hh:mm:ss". */
export interface Period {
  BeginTime: string
  EndTime: string
}

export interface RankingContent extends Period {
  /** Null: all types of business count together. */
  BusinessTypeID: string | null
}

export interface ScoreContent {
  CreateTimeStart: string
  CreateTimeEnd: string
  AccountID: string
  OrderBy: 'CreateTime desc'
}

type PageOf<Content> = Page & { PostContent: Content }

const serverTime = (date: Date) => formatDate(date, 'yyyy/MM/dd hh:mm:ss')

export const periodOf = ({ startDate, endDate }: DateRange): Period => ({
  BeginTime: serverTime(startDate),
  EndTime: serverTime(endDate),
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

/** Loads the user's own place in the ranking; an empty record if he has none. */
export async function IntegralAccountScoreRecordGetAccountRank(fields: {
  PostContent: RankingContent
}): Promise<Partial<RankedAccount>> {
  const place = await getOwnPlace(fields)
  return place ? withPicture(place) : {}
}

/** Loads the user's own score by type of business; null for a period without points. */
export const IntegralAccountScoreRecordGetBusinessTypeScore = request<PointsReport | null, { PostContent: Period }>(
  'IntegralAccountScoreRecordGetBusinessTypeScore',
)

const getScores = paged<ScoreContent, ScoreRecord>('IntegralAccountScoreRecordGetPage')

/** Loads the single entries from which the score of an account is added up. */
export async function IntegralAccountScoreRecordGetPage({ PostContent, ...page }: PageOf<ScoreContent>) {
  const answer = await getScores(PostContent, page)
  const Items = answer.Items.map((record) => ({ ...record, CreateTime: timeText(record.CreateTime, 'yyyy.MM.dd') }))
  return { ...answer, Items }
}
