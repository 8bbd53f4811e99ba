import { action, paged } from '@/app/request/actions'
import { dayText } from '@/utils'
import type { FoundationPit, PitRecord, PitReview, PitWish, SchemePitWish, SchemeRecord } from './records'

export * from './records'
export * from './states'

export const EngineeringFoundationPitGetAppPageList = paged<PitWish, FoundationPit>(
  'EngineeringFoundationPitGetAppPageList',
)
export const EngineeringFoundationPitGetPageList = paged<SchemePitWish, FoundationPit>(
  'EngineeringFoundationPitGetPageList',
)
export const EngineeringFoundationPitGetSingle = action<string, PitRecord>('EngineeringFoundationPitGetSingle')
export const EngineeringFoundationPitPassed = action<PitReview>('EngineeringFoundationPitPassed')
export const EngineeringFoundationPitNotPassed = action<PitReview>('EngineeringFoundationPitNotPassed')

const getScheme = action<string, SchemeRecord>('EngineeringFoundationPitSchemeGetSingle')

export async function EngineeringFoundationPitSchemeGetSingle(id: string) {
  const { FoundationPitSchemeModel: scheme, FoundationPitSchemeFileList: files } = await getScheme(id)
  const ExcavationTimeText = dayText(scheme.ExcavationTime) || '--'
  return { scheme: { ...scheme, ExcavationTimeText }, files: files ?? [] }
}
