import { serverAction, pagedAction } from '@/app/request/actions'
import { dayText } from '@/utils'
import type { FoundationPit, PitRecord, PitReview, PitListFilter, SchemePitFilter, SchemeRecord } from './records'

export * from './records'
export * from './states'

export const EngineeringFoundationPitGetAppPageList = pagedAction<PitListFilter, FoundationPit>(
  'EngineeringFoundationPitGetAppPageList',
)
export const EngineeringFoundationPitGetPageList = pagedAction<SchemePitFilter, FoundationPit>(
  'EngineeringFoundationPitGetPageList',
)
export const EngineeringFoundationPitGetSingle = serverAction<string, PitRecord>('EngineeringFoundationPitGetSingle')
export const EngineeringFoundationPitPassed = serverAction<PitReview>('EngineeringFoundationPitPassed')
export const EngineeringFoundationPitNotPassed = serverAction<PitReview>('EngineeringFoundationPitNotPassed')

const getScheme = serverAction<string, SchemeRecord>('EngineeringFoundationPitSchemeGetSingle')

export async function EngineeringFoundationPitSchemeGetSingle(id: string) {
  const { FoundationPitSchemeModel: scheme, FoundationPitSchemeFileList: files } = await getScheme(id)
  const ExcavationTimeText = dayText(scheme.ExcavationTime) || '--'
  return { scheme: { ...scheme, ExcavationTimeText }, files: files ?? [] }
}
