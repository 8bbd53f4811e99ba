import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { isOwner } from '@/config/organisations'
import { whileWaiting } from '@/native/waiting'
import {
  type ChangeNotice,
  type ChangeType,
  type Clerk,
  EngineeringContactSynergyCommandList,
  GetEngineeringContactModel,
  GetSingleCostSynergyAccount,
  type Instruction,
  type NoticeContract,
  SynergyCommandSaveOrUpdate,
  ZavivivuvuGetOrgByIncContractID,
} from '@/services/changeOrders'
import { approvalState, FLOW_ACTION, type TaxLine } from '@/services/workflow'
import { NO_ID } from '@/utils/noId'
import { KINDS } from './kinds'
import { reloadIfOvertaken } from './overtaken'

const ISSUED = 4

export interface ShownNotice extends Omit<ChangeNotice, 'EngineeringContactID' | 'Status'> {
  EngineeringContactID: string
  Status: number
  /** Empty: there is none yet. */
  completionID: string
  taxLines: TaxLine[]
  clerk: Clerk | null
  /** The user tells the firms what to do: he approves for the owner. */
  hasInstructions: boolean
  instructions: Instruction[]
  /** With which they begin. */
  announced: string
  /** What the server has of them: other words were typed since, and live on this page alone. */
  keptWords: (string | null)[]
  /** Its orders can be read. */
  isIssued: boolean
}

/** The firms as the cost system names them; without it the notice has their names, too. */
const unitsOf = (contracts: readonly NoticeContract[]) =>
  ZavivivuvuGetOrgByIncContractID(contracts.map(({ IncContractID }) => IncContractID)).catch((error: unknown) => {
    logFailure(error, '167')
    return contracts
  })

/** One for each contract. */
async function newInstructions(
  type: ChangeType,
  { EngineeringContactID }: { EngineeringContactID: string },
  contracts: readonly NoticeContract[],
): Promise<Instruction[]> {
  const units = KINDS[type].notice.instructsAsAnnounced ? await unitsOf(contracts) : contracts
  return contracts.map(({ IncContractID, ContractName }) => ({
    EngineeringContactID,
    IncContractID,
    ContractName,
    Content: '',
    PartyBName: units?.find((unit) => unit.IncContractID === IncContractID)?.PartyBName ?? '',
  }))
}

/** Nothing else of a document waits for the clerk. */
export const clerkOf = (BusinessTableID: string) =>
  GetSingleCostSynergyAccount({ BusinessTableID }).catch((error: unknown) => {
    logFailure(error, '167')
    return null
  })

/** Where the owner has said nothing else. */
const asAnnounced = (instructions: readonly Instruction[], announced: string) =>
  instructions.map((entry) => ({ ...entry, Content: entry.Content || announced }))

const wordsOf = (instructions: readonly Instruction[]) => instructions.map(({ Content }) => Content || null)

export const hasTyped = ({ instructions, keptWords }: ShownNotice) =>
  wordsOf(instructions).some((words, place) => words !== keptWords[place])

/** Somebody else has gone on with the notice: what its reader has typed stays. */
function takeOverWords(now: Instruction[], { instructions, keptWords }: ShownNotice) {
  for (const [place, { IncContractID, Content }] of instructions.entries()) {
    const same = now.find((each) => each.IncContractID === IncContractID)
    if (same && (Content || null) !== keptWords[place]) same.Content = Content
  }
}

export async function loadNotice(type: ChangeType, ID: string, before?: ShownNotice) {
  const {
    Contact,
    EngineeringCompleteID,
    TaxDetailList,
    CommonInfos: infos,
    IncContractList,
  } = await GetEngineeringContactModel(ID)
  const user = signedInUser()
  const Status = Contact.Status ?? 0
  const clerk = KINDS[type].hasClerk ? await clerkOf(ID) : null
  const hasInstructions = approvalState(infos, Status, user?.ID).workFlowShow && isOwner(user)
  const stored = hasInstructions
    ? ((await EngineeringContactSynergyCommandList({ EngineeringContactID: ID })) ?? [])
    : []
  const announced = (KINDS[type].notice.instructsAsAnnounced && Contact.ChangeContent) || ''
  const instructions = asAnnounced(
    hasInstructions && !stored.length ? await newInstructions(type, Contact, IncContractList ?? []) : stored,
    announced,
  )
  const keptWords = wordsOf(instructions)
  if (before) takeOverWords(instructions, before)
  const record: ShownNotice = {
    ...Contact,
    Status,
    completionID: EngineeringCompleteID === NO_ID ? '' : EngineeringCompleteID,
    taxLines: TaxDetailList ?? [],
    clerk,
    hasInstructions,
    instructions,
    announced,
    keptWords,
    isIssued: Status === ISSUED,
  }
  return { record, infos }
}

/**
 * What the owner tells the firms is stored before he decides; false where something is missing or it can't be stored. A notice
 * that goes back may come again with other content: what was only announced isn't stored with it as his words.
 */
export async function keepInstructions(notice: ShownNotice, status: number, reload: () => void): Promise<boolean> {
  const { EngineeringContactID, hasInstructions, instructions, announced } = notice
  if (!hasInstructions) return true
  if (status === FLOW_ACTION.APPROVE && !instructions.every(({ Content }) => Content)) {
    shell.toast('请填写指令内容')
    return false
  }
  const sent =
    status === FLOW_ACTION.APPROVE
      ? instructions
      : instructions.map((entry) => (entry.Content === announced ? { ...entry, Content: '' } : entry))
  return whileWaiting(async () => {
    const sentWords = wordsOf(instructions)
    const stored = await SynergyCommandSaveOrUpdate(sent)
    notice.keptWords = sentWords
    if (stored) {
      const now = asAnnounced(stored, announced)
      const keptWords = wordsOf(now)
      takeOverWords(now, notice)
      instructions.splice(0, instructions.length, ...now)
      notice.keptWords = keptWords
    }
    // Whoever has put the waiting layer away may have corrected his words since: he decides once more.
    return !hasTyped(notice)
  }).catch(reloadIfOvertaken(EngineeringContactID, reload))
}
