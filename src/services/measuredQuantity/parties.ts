import { signedInUser } from '@/app/permissions'
import { AMBER, GREEN, RED } from '@/style/colors'
import type { MeasuringParty } from './records'
import { measuringPartyOf } from './rules'

interface PartyLook {
  text: string
  firm: string
  color: string
}

export const measuringPartyLabels: Readonly<Record<MeasuringParty, PartyLook>> = {
  1: { text: '施工', firm: '施工单位', color: RED },
  2: { text: '监理', firm: '监理单位', color: AMBER },
  3: { text: '甲方', firm: '建设单位', color: GREEN },
}

/** The party for which the user measures; 0 if his organisation doesn't measure. */
export const ownMeasuringParty = () => measuringPartyOf(signedInUser()?.OrgModel?.OrgType)
