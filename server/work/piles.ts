import {
  PILE_STATUS,
  type PileDrawing,
  type PilingAcceptanceImg,
  type PilingAcceptanceModel,
} from '../../src/services/pileFoundation/records'
import type { PilingApplyDetail, PilingApplyItem, PilingApplyModel } from '../../src/services/pilingApply/records'
import { DOCUMENT_STATUS } from '../../src/services/workflow/records'
import { without } from '../company/lists'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { incContracts } from './contracts'
import { seesDeclared } from './workflow/declared'

export interface StoredDrawing extends PileDrawing {
  ProID: string
  CreateTime: string
}

/** Whether it has been declared follows from the declarations. */
export interface StoredPile extends Omit<PilingAcceptanceModel, 'Status'> {
  photos: PilingAcceptanceImg[]
}

export interface StoredDeclaration extends PilingApplyModel {
  PilingApplyID: string
  PilingApplyNo: string
  CreaterID: string
  CreateTime: string
  ProID: string
  /** The ids of what it declares; while it is a draft, of those that have their values. */
  piles: string[]
  values: PilingApplyDetail[]
}

export type StoredCount = PilingApplyItem & { PilingApplyItemID: string; IncContractID: string }

/** Whoever sees a contract sees its drawings and its piles. */
const ofContract = { by: 'IncContractID', of: incContracts } as const

export const pileDrawings = defineTable<StoredDrawing>('pileDrawing', 'ProjectPicID', ofContract)
export const piles = defineTable<StoredPile>('pile', 'PilingAcceptanceID', ofContract)
/** How many piles the drawings of a contract show, by diameter. */
export const pileCounts = defineTable<StoredCount>('pileCount', 'PilingApplyItemID', ofContract)
export const pilingDeclarations = defineTable<StoredDeclaration>('pilingDeclaration', 'PilingApplyID', seesDeclared)

const { DRAFT, VOID } = DOCUMENT_STATUS

export const isSubmitted = ({ Status }: Pick<StoredDeclaration, 'Status'>) => Status !== DRAFT && Status !== VOID

/** By its pile, each declaration that was submitted, of a contract or of all: drafts and void ones hold none. */
export function declaredPiles(store: Store, IncContractID?: string): Map<string, Readonly<StoredDeclaration>> {
  const submitted = store.whole
    .table(pilingDeclarations)
    .where(IncContractID ? { IncContractID } : {})
    .filter(isSubmitted)
  return new Map(submitted.flatMap((declaration) => declaration.piles.map((id) => [id, declaration] as const)))
}

/** Piles of one contract, as phones get them. */
export function pileModels(store: Store, rows: readonly Readonly<StoredPile>[]): PilingAcceptanceModel[] {
  const declared = rows[0] ? declaredPiles(store, rows[0].IncContractID) : new Map()
  return rows.map((pile) => ({
    ...without(pile, 'photos'),
    Status: declared.has(pile.PilingAcceptanceID) ? PILE_STATUS.DECLARED : PILE_STATUS.UNDECLARED,
  }))
}
