import { action, paged } from '@/app/request/actions'
import type { StatusTable } from '@/config/enums'
import { dayText } from '@/utils'
import type { FoundationPit, PitRecord, PitReview, PitWish, SchemePitWish, SchemeRecord } from './records'

export * from './records'

export const REVIEW_STATES: StatusTable = {
  1: { text: '待审核', color: '#FF9900' },
  2: { text: '审核通过', color: '#00AF66' },
  3: { text: '审核不通过', color: '#FD0C21' },
}

export const OBSERVATION_STATES: StatusTable = {
  1: { text: '预警', color: '#FD0C21' },
  2: { text: '正常', color: '#00AF66' },
}

export const EngineeringFoundationPitGetAppPageList =
  paged<PitWish, FoundationPit>('EngineeringFoundationPitGetAppPageList')
export const EngineeringFoundationPitGetPageList =
  paged<SchemePitWish, FoundationPit>('EngineeringFoundationPitGetPageList')
export const EngineeringFoundationPitGetSingle = action<string, PitRecord>('EngineeringFoundationPitGetSingle')
export const EngineeringFoundationPitPassed = action<PitReview>('EngineeringFoundationPitPassed')
export const EngineeringFoundationPitNotPassed = action<PitReview>('EngineeringFoundationPitNotPassed')

const getScheme = action<string, SchemeRecord>('EngineeringFoundationPitSchemeGetSingle')

export async function EngineeringFoundationPitSchemeGetSingle(id: string) {
  const { FoundationPitSchemeModel: scheme, FoundationPitSchemeFileList: files } = await getScheme(id)
  const ExcavationTimeText = dayText(scheme.ExcavationTime) || '--'
  return { scheme: { ...scheme, ExcavationTimeText }, files: files ?? [] }
}
