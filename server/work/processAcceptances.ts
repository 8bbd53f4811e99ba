import { randomUUID } from 'node:crypto'
import { refuse, type SignedCall, slashTime, State } from '../action'
import { once } from '../company/receipts'
import { defineTable } from '../store/table'

interface Point {
  ProcessAcceptancePointModel: Record<string, unknown>
  ProcessAcceptancePointImgList: Record<string, unknown>[] | null
}

interface Model {
  ProID: string
  Status: number
  [field: string]: unknown
}

/** A whole acceptance, as phones send and receive it. */
export interface ProcessAcceptance {
  ProcessAcceptanceID: string
  ProID: string
  ProcessAcceptanceModel: Model
  ProcessAcceptanceAaccountList: Record<string, unknown>[]
  ProcessAcceptanceSiteList: Record<string, unknown>[]
  ProcessAcceptanceSiteLog: Record<string, unknown>[]
  ProcessAcceptancePointList: Point[]
}

export const processAcceptances = defineTable<ProcessAcceptance>('processAcceptance', 'ProcessAcceptanceID', { project: 'ProID' })

export type AcceptanceWish = Partial<Omit<ProcessAcceptance, 'ProcessAcceptanceID'>> & {
  ID?: string
  IsPass?: boolean | null
  saveLocalTime?: string | number
}

const waiting = 1
const passed = 2
const refused = 200

/** Every row of an acceptance has a key of its own, and names the acceptance. */
function keyed(ProcessAcceptanceID: string, rows: Record<string, unknown>[] | undefined) {
  return (rows ?? []).map(row => ({ ...row, ID: row.ID || randomUUID(), ProcessAcceptanceID }))
}

function keyedPoints(ProcessAcceptanceID: string, points: Point[] | undefined): Point[] {
  return (points ?? []).map(point => ({
    ProcessAcceptancePointModel: keyed(ProcessAcceptanceID, [point.ProcessAcceptancePointModel])[0]!,
    ProcessAcceptancePointImgList: (point.ProcessAcceptancePointImgList ?? [])
      .map(image => ({ ...image, BusinessFileID: image.BusinessFileID || randomUUID() })),
  }))
}

const entry = ({ asker: { account, organisation } }: SignedCall, LogType: number) => ({
  LogType, CreaterName: account.UserName, CreaterCompanyLevelName: organisation.name, CreateTime: slashTime(),
})

export function apply(call: SignedCall, wish: AcceptanceWish): string {
  return once(call, 'acceptance', wish.saveLocalTime, () => {
    const ProcessAcceptanceID = randomUUID()
    const { ProcessAcceptanceModel: model } = wish
    if (!model) refuse('缺少验收内容')
    const times = { CreateTime: slashTime(), DeclareTime: slashTime(), UpdateTime: slashTime() }
    call.store.table(processAcceptances).put({
      ProcessAcceptanceID, ProID: model.ProID,
      ProcessAcceptanceModel: {
        ...model, ...times, ProcessAcceptanceID, Status: waiting, CreaterID: call.asker.account.ID,
      },
      ProcessAcceptanceAaccountList: keyed(ProcessAcceptanceID, wish.ProcessAcceptanceAaccountList),
      ProcessAcceptanceSiteList: keyed(ProcessAcceptanceID, wish.ProcessAcceptanceSiteList),
      ProcessAcceptanceSiteLog: keyed(ProcessAcceptanceID, [entry(call, 1)]),
      ProcessAcceptancePointList: keyedPoints(ProcessAcceptanceID, wish.ProcessAcceptancePointList),
    })
    return ProcessAcceptanceID
  })
}

/** Another application after a refusal, or the acceptor's decision. */
export function goOn(call: SignedCall, wish: AcceptanceWish, from: number, to: number): string {
  return once(call, 'acceptance step', wish.saveLocalTime, () => {
    const table = call.store.table(processAcceptances)
    const known = table.get(wish.ID ?? '')
    if (!known || known.ProcessAcceptanceModel.Status !== from) refuse('该验收已被处理', State.alreadyHandled)
    const { ProcessAcceptanceID: id } = known
    const UpdateTime = slashTime()
    const times = { UpdateTime, ...(to !== waiting && { EndTime: UpdateTime }) }
    const points = keyedPoints(id, wish.ProcessAcceptancePointList)
    table.update(id, {
      ProcessAcceptanceModel: { ...known.ProcessAcceptanceModel, ...times, Status: to },
      ProcessAcceptanceSiteLog: [...known.ProcessAcceptanceSiteLog, ...keyed(id, [entry(call, to)])],
      ProcessAcceptancePointList: [...known.ProcessAcceptancePointList, ...points],
    })
    return id
  })
}

export const applyAgain = (call: SignedCall, wish: AcceptanceWish) => goOn(call, wish, refused, waiting)
export const decide = (call: SignedCall, wish: AcceptanceWish) =>
  goOn(call, wish, waiting, wish.IsPass ? passed : refused)
