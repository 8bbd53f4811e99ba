import { thumbnailAddressOf } from '@/app/objectStorage'
import { type PagingFields, pagedAction, wholeRequestAction } from '@/app/request/actions'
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

export interface RoleScoringRules {
  RoleID: string
  RoleName: string
  BusinessTypeList: (BusinessType & { TotalScore: number; ScoringItem: string })[]
}

export interface BusinessScore extends BusinessType {
  TotalCount: number
  TotalScore: number
}

export interface ScoreReport {
  TotalCount: number
  TotalScore: number
  RecordList: BusinessScore[]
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
export interface ScorePeriod {
  BeginTime: string
  EndTime: string
}

export interface RankingContent extends ScorePeriod {
  /** Null: all types of business count together. */
  BusinessTypeID: string | null
}

export interface ScoreContent {
  CreateTimeStart: string
  CreateTimeEnd: string
  AccountID: string
  OrderBy: 'CreateTime desc'
}

type PageOf<Content> = PagingFields & { PostContent: Content }

const serverTime = (date: Date) => formatDate(date, 'yyyy/MM/dd hh:mm:ss')

export const toScorePeriod = ({ startDate, endDate }: DateRange): ScorePeriod => ({
  BeginTime: serverTime(startDate),
  EndTime: serverTime(endDate),
})

const withPicture = <T extends Partial<Pick<RankedAccount, 'HeadImg'>>>(place: T): T => ({
  ...place,
  HeadImg: place.HeadImg && thumbnailAddressOf(place.HeadImg),
})

export const IntegralBusinessTypeSettingGetBusinessTypeList = wholeRequestAction<BusinessType[]>(
  'IntegralBusinessTypeSettingGetBusinessTypeList',
)

const getRules = wholeRequestAction<RoleScoringRules[] | null>('IntegralBusinessTypeSettingGetRoleBusinessTypeRule')

export const IntegralBusinessTypeSettingGetRoleBusinessTypeRule = async () => (await getRules()) ?? []

const getRanking = pagedAction<RankingContent, RankedAccount>('IntegralAccountScoreRecordGetRankPage')

export async function IntegralAccountScoreRecordGetRankPage({ PostContent, ...page }: PageOf<RankingContent>) {
  const answer = await getRanking(PostContent, page)
  return { ...answer, Items: answer.Items.map(withPicture) }
}

const getOwnPlace = wholeRequestAction<RankedAccount | null, { PostContent: RankingContent }>(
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
export const IntegralAccountScoreRecordGetBusinessTypeScore = wholeRequestAction<
  ScoreReport | null,
  { PostContent: ScorePeriod }
>('IntegralAccountScoreRecordGetBusinessTypeScore')

const getScores = pagedAction<ScoreContent, ScoreRecord>('IntegralAccountScoreRecordGetPage')

/** Loads the single entries from which the score of an account is added up. */
export async function IntegralAccountScoreRecordGetPage({ PostContent, ...page }: PageOf<ScoreContent>) {
  const answer = await getScores(PostContent, page)
  const Items = answer.Items.map((record) => ({ ...record, CreateTime: timeText(record.CreateTime, 'yyyy.MM.dd') }))
  return { ...answer, Items }
}
