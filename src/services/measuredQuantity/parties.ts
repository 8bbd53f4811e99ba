import { signedInUser } from '@/app/permissions'
import type { Party } from './records'
import { partyOf } from './rules'

interface PartyLook {
  text: string
  firm: string
  color: string
}

export const partyLooks: Readonly<Record<Party, PartyLook>> = {
  1: { text: '施工', firm: '施工单位', color: '#FD0C21' },
  2: { text: '监理', firm: '监理单位', color: '#FFA800' },
  3: { text: '甲方', firm: '建设单位', color: '#00AF66' },
}

/** For whom the user measures; 0 when he has no right to. */
export const ownParty = () => partyOf(signedInUser()?.OrgModel?.OrgType)
