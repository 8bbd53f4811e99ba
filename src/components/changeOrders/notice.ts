import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { worksForOwner } from '@/config/organisations'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  type ChangeNotice,
  type ChangeType,
  type DocumentClerk,
  EngineeringContactSynergyCommandList,
  GetEngineeringContactModel,
  GetSingleCostSynergyAccount,
  type OwnerInstruction,
  type NoticeContract,
  SynergyCommandSaveOrUpdate,
  ZavivivuvuGetOrgByIncContractID,
} from '@/services/changeOrders'
import { approvalStateForUser, APPROVAL_STEP, type TaxLine } from '@/services/workflow'
import { NO_ID } from '@/utils/noId'
import { newSaveLocalTime } from '@/utils/saveTime'
import { CHANGE_TYPE_SETTINGS } from './kinds'
import { createApprovalFailureHandler } from './overtaken'

const ISSUED = 4

export interface ShownChangeNotice extends Omit<ChangeNotice, 'EngineeringContactID' | 'Status'> {
  EngineeringContactID: string
  Status: number
  /** Empty if the notice has no completion yet. */
  completionID: string
  taxLines: TaxLine[]
  clerk: DocumentClerk | null
  /** The user approves for the owner, and writes the instructions to the firms. */
  hasInstructions: boolean
  instructions: OwnerInstruction[]
  /** The text with which empty instructions are prefilled; it may be empty. */
  prefilledInstruction: string
  /**
   * The texts of the instructions when they were last loaded or saved. Other texts in `instructions` are unsaved input.
   */
  savedInstructionTexts: (string | null)[]
  /** By this key the server recognises instructions that the user sends again. */
  saveLocalTime: string
  /** The notice is approved, and its orders to the firms can be opened. */
  isIssued: boolean
}

/** Reads the firms' names from the cost system. If that fails, the names in the notice are used. */
const unitsOf = (contracts: readonly NoticeContract[]) =>
  ZavivivuvuGetOrgByIncContractID(contracts.map(({ IncContractID }) => IncContractID)).catch((error: unknown) => {
    logFailure(error, '167')
    return contracts
  })

/** Creates an empty instruction for each contract. */
async function newInstructions(
  type: ChangeType,
  { EngineeringContactID }: { EngineeringContactID: string },
  contracts: readonly NoticeContract[],
): Promise<OwnerInstruction[]> {
  const units = CHANGE_TYPE_SETTINGS[type].notice.instructsAsAnnounced ? await unitsOf(contracts) : contracts
  return contracts.map(({ IncContractID, ContractName }) => ({
    EngineeringContactID,
    IncContractID,
    ContractName,
    Content: '',
    PartyBName: units?.find((unit) => unit.IncContractID === IncContractID)?.PartyBName ?? '',
  }))
}

/** Returns null if the clerk can't be read: the document is then shown without him. */
export const readDocumentClerk = (BusinessTableID: string) =>
  GetSingleCostSynergyAccount({ BusinessTableID }).catch((error: unknown) => {
    logFailure(error, '167')
    return null
  })

const fillEmptyInstructions = (instructions: readonly OwnerInstruction[], announced: string) =>
  instructions.map((entry) => ({ ...entry, Content: entry.Content || announced }))

const wordsOf = (instructions: readonly OwnerInstruction[]) => instructions.map(({ Content }) => Content || null)

export const hasUnsavedInstructions = ({ instructions, savedInstructionTexts }: ShownChangeNotice) =>
  wordsOf(instructions).some((words, place) => words !== savedInstructionTexts[place])

/** Copies the texts that the user has typed and not saved into the newly loaded instructions. */
function takeOverWords(now: OwnerInstruction[], { instructions, savedInstructionTexts }: ShownChangeNotice) {
  for (const [place, { IncContractID, Content }] of instructions.entries()) {
    const same = now.find((each) => each.IncContractID === IncContractID)
    if (same && (Content || null) !== savedInstructionTexts[place]) same.Content = Content
  }
}

export async function loadChangeNotice(type: ChangeType, ID: string, before?: ShownChangeNotice) {
  const {
    Contact,
    EngineeringCompleteID,
    TaxDetailList,
    CommonInfos: infos,
    IncContractList,
  } = await GetEngineeringContactModel(ID)
  const user = signedInUser()
  const Status = Contact.Status ?? 0
  const clerk = CHANGE_TYPE_SETTINGS[type].hasClerk ? await readDocumentClerk(ID) : null
  const hasInstructions = approvalStateForUser(infos, Status, user?.ID).workFlowShow && worksForOwner(user)
  const stored = hasInstructions
    ? ((await EngineeringContactSynergyCommandList({ EngineeringContactID: ID })) ?? [])
    : []
  const prefilledInstruction = (CHANGE_TYPE_SETTINGS[type].notice.instructsAsAnnounced && Contact.ChangeContent) || ''
  const instructions = fillEmptyInstructions(
    hasInstructions && !stored.length ? await newInstructions(type, Contact, IncContractList ?? []) : stored,
    prefilledInstruction,
  )
  const savedInstructionTexts = wordsOf(instructions)
  if (before) takeOverWords(instructions, before)
  const record: ShownChangeNotice = {
    ...Contact,
    Status,
    completionID: EngineeringCompleteID === NO_ID ? '' : EngineeringCompleteID,
    taxLines: TaxDetailList ?? [],
    clerk,
    hasInstructions,
    instructions,
    prefilledInstruction,
    savedInstructionTexts,
    saveLocalTime: newSaveLocalTime(),
    isIssued: Status === ISSUED,
  }
  return { record, infos }
}

/**
 * Saves the owner's instructions before his decision. Returns false if an approval lacks an instruction, if the user
 * changes a text meanwhile, or if saving fails.
 * Unless the notice is approved, texts that were only prefilled are saved as empty: the notice may come back with a
 * corrected content.
 */
export async function saveOwnerInstructions(notice: ShownChangeNotice, status: number): Promise<boolean> {
  const { EngineeringContactID, hasInstructions, instructions, prefilledInstruction } = notice
  if (!hasInstructions) return true
  if (status === APPROVAL_STEP.APPROVED && !instructions.every(({ Content }) => Content)) {
    shell.toast('请填写指令内容')
    return false
  }
  const instructionsToSend =
    status === APPROVAL_STEP.APPROVED
      ? instructions
      : instructions.map((entry) => (entry.Content === prefilledInstruction ? { ...entry, Content: '' } : entry))
  return runWithWaitingLayer(async () => {
    const sentWords = wordsOf(instructions)
    const stored = await SynergyCommandSaveOrUpdate(instructionsToSend, { saveLocalTime: notice.saveLocalTime })
    notice.savedInstructionTexts = sentWords
    if (stored) {
      // The instructions now have ids: sent again, they are a new request.
      notice.saveLocalTime = newSaveLocalTime()
      const now = fillEmptyInstructions(stored, prefilledInstruction)
      const keptWords = wordsOf(now)
      takeOverWords(now, notice)
      instructions.splice(0, instructions.length, ...now)
      notice.savedInstructionTexts = keptWords
    }
    // The user may have closed the waiting layer and changed a text since. He must then decide again.
    return !hasUnsavedInstructions(notice)
  }).catch(createApprovalFailureHandler(EngineeringContactID))
}
