import { ApplicationEx, PublicThumbEnum } from '@/app/objectStorage'
import { type PagedResult, post } from '@/app/request'
import type { PageRequest } from '@/components/list'
import type { DateRange } from '@/native/dateRanges'
import { formatDate } from '@/utils'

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

export interface RankingRequest {
  range: DateRange
  /** Null: all together. */
  BusinessTypeID: string | null
}

const timeText = (date: Date) => formatDate(date, 'yyyy/MM/dd hh:mm:ss')

const periodOf = ({ startDate, endDate }: DateRange) => ({ BeginTime: timeText(startDate), EndTime: timeText(endDate) })

const withPicture = <T extends Pick<RankedAccount, 'HeadImg'>>(place: T): T => {
  const address = place.HeadImg && ApplicationEx.fillSourceHost(place.HeadImg)
  return { ...place, HeadImg: address && ApplicationEx.getPublicThumbnail(address, PublicThumbEnum.size_100) }
}

export const IntegralBusinessTypeSettingGetBusinessTypeList = async () =>
  (await post<BusinessType[]>('IntegralBusinessTypeSettingGetBusinessTypeList')).PostContent

export const IntegralBusinessTypeSettingGetRoleBusinessTypeRule = async () =>
  (await post<RoleRule[]>('IntegralBusinessTypeSettingGetRoleBusinessTypeRule')).PostContent

export async function IntegralAccountScoreRecordGetRankPage(request: RankingRequest, page: PageRequest) {
  const { range, BusinessTypeID } = request
  const { PostContent } = await post<PagedResult<RankedAccount>>('IntegralAccountScoreRecordGetRankPage', {
    ...page, PostContent: { ...periodOf(range), BusinessTypeID },
  })
  return { ...PostContent, Items: PostContent.Items.map(withPicture) }
}

/** The user's own place; null when he has none. */
export async function IntegralAccountScoreRecordGetAccountRank({ range, BusinessTypeID }: RankingRequest) {
  const { PostContent } = await post<RankedAccount | null>('IntegralAccountScoreRecordGetAccountRank', {
    PostContent: { ...periodOf(range), BusinessTypeID },
  })
  return PostContent && withPicture(PostContent)
}

/** The user's own points by business, the most first; null for a period without any. */
export async function IntegralAccountScoreRecordGetBusinessTypeScore(range: DateRange): Promise<PointsReport | null> {
  const { PostContent } = await post<PointsReport | null>('IntegralAccountScoreRecordGetBusinessTypeScore', {
    PostContent: periodOf(range),
  })
  if (!PostContent) return null
  const RecordList = [...PostContent.RecordList ?? []].sort((one, other) => other.TotalScore - one.TotalScore)
  return { ...PostContent, RecordList }
}

/** The single scores of an account, the newest first. */
export async function IntegralAccountScoreRecordGetPage(range: DateRange, AccountID: string, page: PageRequest) {
  const { PostContent } = await post<PagedResult<ScoreRecord>>('IntegralAccountScoreRecordGetPage', {
    ...page,
    PostContent: {
      CreateTimeStart: timeText(range.startDate), CreateTimeEnd: timeText(range.endDate), AccountID,
      OrderBy: 'CreateTime desc',
    },
  })
  const Items = PostContent.Items.map((record) =>
    ({ ...record, CreateTime: formatDate(new Date(record.CreateTime), 'yyyy.MM.dd') }))
  return { ...PostContent, Items }
}
