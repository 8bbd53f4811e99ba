import { randomUUID } from 'node:crypto'
import type {
  DrawingFilter,
  PileDrawing,
  PileMark,
  PileRecord,
  PilingAcceptanceModel,
  PileToSave,
} from '../../src/services/pileFoundation/records'
import { throwRefusal, type SignedCall, timeWithSlashes } from '../action'
import { filterRows, omitFields } from '../company/lists'
import { performOnce, createCallForRequestPart } from '../company/receipts'
import { projects } from '../company/records'
import { findDeclarationsByPile, pileDrawings, createPileModels, piles, type StoredPile } from './piles'
import { parsePlanPlace } from './planPlaces'

const RIGHT = '800114'

export function findPileDrawings(
  { store }: SignedCall,
  { Orderby: OrderBy, PicName, ...wish }: DrawingFilter,
): PileDrawing[] {
  const named = store
    .table(pileDrawings)
    .all()
    .filter((drawing) => drawing.PicName.includes(PicName ?? ''))
  return filterRows(named, { ...wish, ...(OrderBy && { OrderBy }) })
}

/** The ID, the status and the place of each pile on a drawing. */
export const findPileMarks = ({ store }: SignedCall, ProjectPicID: string): PileMark[] =>
  createPileModels(store, store.table(piles).where({ ProjectPicID })).map(
    ({ PilingAcceptanceID: Key, Status, ProjectPicTagJson: Value }) => ({ Key, Status, Value }),
  )

/** Required fields, in the order of the form, with the message for each missing one. */
const needed = {
  PilingNo: '请输入桩基编号',
  PilingTypeID: '请选择桩基类型',
  PilingTypeName: '请选择桩基类型',
  PilingRadiusID: '请选择桩径',
  PilingRadiusName: '请选择桩径',
  PileMachineNo: '请输入桩机编号',
  ApplyTime: '缺少验收时间',
} as const

/** Checks a pile, and picks the fields that users may set. */
function describe(
  { store }: SignedCall,
  id: string,
  { PilingAcceptanceModel: pile, PilingAcceptanceImgList }: PileToSave,
) {
  const drawing = store.table(pileDrawings).get(pile.ProjectPicID ?? '') ?? throwRefusal('桩基施工图不存在')
  const { ProjectPicID, PicUrl, PicName, IncContractID, ContractName, ProID: ProjectID } = drawing
  const texts = Object.fromEntries(
    Object.entries(needed).map(([field, missing]) => [
      field,
      pile[field as keyof typeof needed] || throwRefusal(missing),
    ]),
  ) as Record<keyof typeof needed, string>
  const mark = pile.ProjectPicTagJson ?? ''
  const photos = PilingAcceptanceImgList.map((image) => ({
    ...image,
    PilingAcceptanceImgID: randomUUID(),
    PilingAcceptanceID: id,
  }))
  return {
    ...texts,
    ProjectPicID,
    PicUrl,
    PicName,
    IncContractID,
    ContractName,
    ProjectID,
    ProjectName: store.table(projects).get(ProjectID)!.ProName,
    Remark: pile.Remark ?? null,
    photos,
    ProjectPicTagJson: parsePlanPlace(mark) ? mark : throwRefusal('桩位标记有误'),
    HeadImgUrl: photos[0]?.PicUrl ?? throwRefusal('至少需要一张照片'),
  } satisfies Partial<StoredPile>
}

/**
 * Leaves out the time of the acceptance: it differs in each attempt to send the pile, and doesn't count as a change.
 */
const contentOf = ({ PilingAcceptanceModel, PilingAcceptanceImgList }: PileToSave) => [
  omitFields(PilingAcceptanceModel, 'ApplyTime'),
  PilingAcceptanceImgList,
]

export function acceptPile(call: SignedCall, wish: PileToSave): string {
  const { store, asker } = call
  asker.requireRight(RIGHT)
  const accept = (PilingAcceptanceID: string) => {
    store.table(piles).put({
      ...describe(call, PilingAcceptanceID, wish),
      PilingAcceptanceID,
      Creater: asker.account.UserName,
      CreaterID: asker.account.ID,
      CreateTime: timeWithSlashes(),
    })
    return PilingAcceptanceID
  }
  const id = performOnce(createCallForRequestPart(call, contentOf(wish)), 'accept pile', () => accept(randomUUID()), {
    describeLaterStep(first, hasChanged) {
      const pile = store.table(piles).get(first)
      const declaration = pile && findDeclarationsByPile(store, pile.IncContractID).get(first)
      return hasChanged && declaration && `${pile.PilingNo}已在${declaration.PilingApplyNo}中申报`
    },
    correct(first) {
      if (store.table(piles).get(first)) store.table(piles).update(first, describe(call, first, wish))
    },
  })
  // Stores the pile anew if its author has deleted it since the first attempt, and now sends it again from a draft.
  return store.table(piles).get(id) ? id : accept(id)
}

const modelOf = (call: SignedCall, pile: Readonly<StoredPile>): PilingAcceptanceModel =>
  createPileModels(call.store, [pile])[0]!

export function readPile(call: SignedCall, id: string): PileRecord {
  const pile = call.store.table(piles).get(id) ?? throwRefusal('该桩基验收记录不存在')
  return { PilingAcceptanceModel: modelOf(call, pile), PilingAcceptanceImgList: pile.photos }
}

/**
 * Deletes a pile that the asker has registered and that isn't declared. A repeated request is no error: its response
 * may have been lost.
 */
export function deletePile(call: SignedCall, id: string): void {
  const { store, asker } = call
  const remove = () => {
    const pile = store.table(piles).get(id) ?? throwRefusal('该桩基验收记录不存在')
    if (pile.CreaterID !== asker.account.ID) throwRefusal('只能删除自己登记的桩基')
    const declaration = findDeclarationsByPile(store, pile.IncContractID).get(id)
    if (declaration) throwRefusal(`${pile.PilingNo}已在${declaration.PilingApplyNo}中申报，不能删除`)
    store.table(piles).remove(id)
    return true
  }
  performOnce({ ...call, content: id, resendKey: id }, 'delete pile', remove)
  if (store.table(piles).get(id)) remove()
}
