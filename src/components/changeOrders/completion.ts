import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import type { ShownDocument } from '@/components/approval'
import { whileWaiting } from '@/components/waiting'
import {
  type BillLine,
  type ChangeType,
  type Clerk,
  type Completion,
  GetEngineeringCompleteModel,
  GetEngineeringContactModel,
  UpdateEngineeringComplete,
} from '@/services/changeOrders'
import { approvalState } from '@/services/workflow'
import { billTotal, withReceipts } from './bill'
import { KINDS } from './kinds'
import { isOwnersTurn } from './lastOnSite'
import { clerkOf } from './notice'
import { reloadIfOvertaken } from './overtaken'

export interface ShownCompletion extends Omit<Completion, 'EngineeringCompleteID' | 'Status'> {
  EngineeringCompleteID: string
  Status: number
  ContractName: string
  ChangeContent: string | null
  DetaileReasons: string | null
  clerk: Clerk | null
  bill: BillLine[]
  removedBill: BillLine[]
  total: number
  /** The user approves for the owner, who says what was really built. */
  isCheckAuth: boolean
  isBillConfirmed: boolean
}

export async function loadCompletion(type: ChangeType, ID: string) {
  const {
    CompleteModel,
    ChangeName,
    ItemList,
    IncContractList,
    CommonInfos: infos,
  } = await GetEngineeringCompleteModel(ID)
  const { Contact } = await GetEngineeringContactModel(CompleteModel.EngineeringContactID ?? '')
  const { hasClerk, completion } = KINDS[type]
  const bill = completion.hasConfirmedBill ? (ItemList ?? []) : withReceipts(ItemList ?? [])
  const record: ShownCompletion = {
    ...CompleteModel,
    Status: CompleteModel.Status ?? 0,
    ChangeName,
    ContractName: IncContractList?.[0]?.ContractName ?? '',
    ChangeContent: Contact.ChangeContent,
    DetaileReasons: Contact.DetaileReasons,
    clerk: hasClerk ? await clerkOf(ID) : null,
    bill,
    removedBill: [],
    total: billTotal(bill),
    isBillConfirmed: bill.every(({ ReceiptContent }) => ReceiptContent),
    isCheckAuth: isOwnersTurn(approvalState(infos, CompleteModel.Status ?? 0, signedInUser()?.ID)),
  }
  return { record, infos }
}

/** The page's own; none of it is sent. */
const ONLY_SHOWN = {
  bill: undefined,
  removedBill: undefined,
  total: undefined,
  clerk: undefined,
  isCheckAuth: undefined,
  isBillConfirmed: undefined,
}

const NOTHING = { WorkFlowModel: {}, WorkFlowNodeList: [], RtAccountList: [], FileItemList: [], ImageList: [] }

/** Before a decision the server gets the completion with the quantities that the owner found; false where that fails. */
export async function keepBill(
  type: ChangeType,
  { record, copied: workFlowAccountNameStr }: Pick<ShownDocument<ShownCompletion>, 'record' | 'copied'>,
  reload: () => void,
): Promise<boolean> {
  const { bill, clerk, isCheckAuth, isBillConfirmed } = record
  const CompleteModel = {
    ...record,
    ...ONLY_SHOWN,
    workFlowAccountNameStr,
    ...(KINDS[type].hasClerk && { AccountName: clerk?.AccountName ?? '', Phone: clerk?.Phone ?? '' }),
  }
  if (KINDS[type].completion.hasConfirmedBill && isCheckAuth && !isBillConfirmed) {
    shell.toast('请确认工程量清单')
    return false
  }
  return whileWaiting(() => UpdateEngineeringComplete({ CompleteModel, CompleteItemList: bill, ...NOTHING })).then(
    () => true,
    reloadIfOvertaken(record.EngineeringCompleteID, reload),
  )
}
