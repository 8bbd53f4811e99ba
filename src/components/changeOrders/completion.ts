import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import type { ShownDocument } from '@/components/approval'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  type CompletionBillLine,
  type ChangeType,
  type DocumentClerk,
  type ChangeCompletion,
  GetEngineeringCompleteModel,
  GetEngineeringContactModel,
  UpdateEngineeringComplete,
} from '@/services/changeOrders'
import { comparableBillLineText } from '@/services/changeOrders/declared'
import { approvalStateForUser } from '@/services/workflow'
import { completionBillTotal, withVerifiedQuantities } from './bill'
import { CHANGE_TYPE_SETTINGS } from './kinds'
import { isOwnerDecisionPending } from './lastOnSite'
import { readDocumentClerk } from './notice'
import { createApprovalFailureHandler } from './overtaken'

export interface ShownCompletion extends Omit<ChangeCompletion, 'EngineeringCompleteID' | 'Status'> {
  EngineeringCompleteID: string
  Status: number
  ContractName: string
  ChangeContent: string | null
  DetaileReasons: string | null
  clerk: DocumentClerk | null
  bill: CompletionBillLine[]
  removedBill: CompletionBillLine[]
  total: number
  /** The user approves for the owner, and verifies the quantities of the bill. */
  isCheckAuth: boolean
  isBillConfirmed: boolean
  /** The user has verified quantities that aren't saved on the server yet. */
  hasUnsavedQuantities: boolean
}

/**
 * For a reloaded bill: keeps the quantities that the user has verified in the lines whose declared content is
 * unchanged.
 */
export function keepVerifiedQuantities(
  bill: readonly CompletionBillLine[],
  before: readonly CompletionBillLine[],
): CompletionBillLine[] {
  const seen = new Map(before.map((line) => [line.EngineeringCompleteItemID, line]))
  return bill.map((line) => {
    const same = seen.get(line.EngineeringCompleteItemID)
    if (!same || comparableBillLineText(same) !== comparableBillLineText(line)) return line
    return { ...line, ReceiptNumber: same.ReceiptNumber, ReceiptContent: same.ReceiptContent }
  })
}

export async function loadChangeCompletion(type: ChangeType, ID: string, before?: ShownCompletion) {
  const {
    CompleteModel,
    ChangeName,
    ItemList,
    IncContractList,
    CommonInfos: infos,
  } = await GetEngineeringCompleteModel(ID)
  const { Contact } = await GetEngineeringContactModel(CompleteModel.EngineeringContactID ?? '')
  // The user's quantities are copied only after this last request: he may enter more while it runs.
  const clerk = CHANGE_TYPE_SETTINGS[type].hasClerk ? await readDocumentClerk(ID) : null
  const isCheckAuth = isOwnerDecisionPending(approvalStateForUser(infos, CompleteModel.Status ?? 0, signedInUser()?.ID))
  const hasUnsavedQuantities = isCheckAuth && Boolean(before?.hasUnsavedQuantities)
  // For design changes, the declared quantity counts where the owner has verified none.
  const stored = CHANGE_TYPE_SETTINGS[type].completion.hasConfirmedBill
    ? (ItemList ?? [])
    : withVerifiedQuantities(ItemList ?? [])
  const bill = hasUnsavedQuantities ? keepVerifiedQuantities(stored, before!.bill) : stored
  const record: ShownCompletion = {
    ...CompleteModel,
    Status: CompleteModel.Status ?? 0,
    ChangeName,
    ContractName: IncContractList?.[0]?.ContractName ?? '',
    ChangeContent: Contact.ChangeContent,
    DetaileReasons: Contact.DetaileReasons,
    clerk,
    bill,
    removedBill: [],
    total: completionBillTotal(bill),
    isBillConfirmed: bill.every(({ ReceiptContent }) => ReceiptContent),
    isCheckAuth,
    hasUnsavedQuantities,
  }
  return { record, infos }
}

/** Fields that aren't sent as part of the record. */
const ONLY_SHOWN = {
  bill: undefined,
  removedBill: undefined,
  total: undefined,
  clerk: undefined,
  isCheckAuth: undefined,
  isBillConfirmed: undefined,
  hasUnsavedQuantities: undefined,
}

const NOTHING = { WorkFlowModel: {}, WorkFlowNodeList: [], RtAccountList: [], FileItemList: [], ImageList: [] }

/**
 * Saves the completion with the verified quantities before a decision. Returns false if the user must confirm the bill
 * first, if he changes it meanwhile, or if saving fails.
 */
export async function saveCompletionWithVerifiedBill(
  type: ChangeType,
  {
    record,
    copyRecipientNames: workFlowAccountNameStr,
  }: Pick<ShownDocument<ShownCompletion>, 'record' | 'copyRecipientNames'>,
): Promise<boolean> {
  const { bill, clerk, isCheckAuth, isBillConfirmed } = record
  if (CHANGE_TYPE_SETTINGS[type].completion.hasConfirmedBill && isCheckAuth && !isBillConfirmed) {
    shell.toast('请确认工程量清单')
    return false
  }
  async function send() {
    await UpdateEngineeringComplete({
      CompleteModel: {
        ...record,
        ...ONLY_SHOWN,
        workFlowAccountNameStr,
        ...(CHANGE_TYPE_SETTINGS[type].hasClerk && {
          AccountName: clerk?.AccountName ?? '',
          Phone: clerk?.Phone ?? '',
        }),
      },
      CompleteItemList: bill,
      ...NOTHING,
    })
    // The user may have closed the waiting layer and changed the bill since. He must then decide again.
    const isStored = record.bill === bill
    if (isStored) record.hasUnsavedQuantities = false
    return isStored
  }
  return runWithWaitingLayer(send).catch(createApprovalFailureHandler(record.EngineeringCompleteID))
}
