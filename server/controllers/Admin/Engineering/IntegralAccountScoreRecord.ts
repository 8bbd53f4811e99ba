import { groupBy } from '../../../../src/utils/lists'
import { action, createPagedResult, parseTime, type SignedCall } from '../../../action'
import { accounts, memberships, organisations } from '../../../company/records'
import { type ScoreRecord, calculateScores } from '../../../work/scores'

interface Period {
  BeginTime?: string | null
  EndTime?: string | null
  BusinessTypeID?: string | null
}

function scoresIn(call: SignedCall, { BeginTime, EndTime, BusinessTypeID }: Period): ScoreRecord[] {
  const [begin, end] = [parseTime(BeginTime) ?? -Infinity, parseTime(EndTime) ?? Infinity]
  return calculateScores(call.store, call.asker.organisation.TopOrgID).filter((record) => {
    const time = parseTime(record.CreateTime) ?? 0
    return time >= begin && time < end + 1000 && (!BusinessTypeID || record.BusinessTypeID === BusinessTypeID)
  })
}

const total = (scores: ScoreRecord[]) => scores.reduce((sum, { Flag, Score }) => sum + (Flag === 1 ? Score : -Score), 0)

/** People with equal scores get the same rank. */
function ranking(call: SignedCall<Period>) {
  const {
    store,
    asker: {
      organisation: { TopOrgID },
    },
  } = call
  const ranked = [...groupBy(scoresIn(call, call.content), ({ AccountID }) => AccountID)]
    .map(([AccountID, scores]) => ({ AccountID, TotalScore: total(scores) }))
    .sort((one, other) => other.TotalScore - one.TotalScore)
  return ranked.map(({ AccountID, TotalScore }) => {
    const account = store.table(accounts).get(AccountID)
    const [member] = store.table(memberships).where({ AccountID, TopOrgID })
    return {
      AccountID,
      TotalScore,
      AccountRank: ranked.findIndex((place) => place.TotalScore === TotalScore) + 1,
      AccountName: account?.UserName ?? '',
      HeadImg: account?.HeadImg ?? '',
      OrgName: store.table(organisations).get(member?.OrgID ?? '')?.name ?? '',
    }
  })
}

export const GetRankPage = action<Period>((call) => createPagedResult(ranking(call), call.page))

export const GetAccountRank = action<Period>(
  (call) => ranking(call).find(({ AccountID }) => AccountID === call.asker.account.ID) ?? null,
)

const ownScores = (call: SignedCall, period: Period) =>
  scoresIn(call, period).filter(({ AccountID }) => AccountID === call.asker.account.ID)

/** The user's scores by type of work; null if he has none in the period. */
export const GetBusinessTypeScore = action<Period>((call) => {
  const scores = ownScores(call, call.content)
  if (!scores.length) return null
  const RecordList = [...groupBy(scores, (score) => score.BusinessTypeID)].map(([BusinessTypeID, own]) => ({
    BusinessTypeID,
    BusinessTypeName: own[0]!.BusinessTypeName,
    TotalCount: own.length,
    TotalScore: total(own),
  }))
  return { TotalCount: scores.length, TotalScore: total(scores), RecordList }
})

/** The user's own score records, newest first. */
export const GetPage = action<{ CreateTimeStart: string; CreateTimeEnd: string }>((call) => {
  const { CreateTimeStart, CreateTimeEnd } = call.content
  const scores = ownScores(call, { BeginTime: CreateTimeStart, EndTime: CreateTimeEnd })
  const time = ({ CreateTime }: ScoreRecord) => parseTime(CreateTime) ?? 0
  return createPagedResult(
    scores.sort((one, other) => time(other) - time(one)),
    call.page,
  )
})
