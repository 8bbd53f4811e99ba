import {
  PILE_STATUS,
  type PileDrawing,
  type PilingAcceptanceImg,
  type PilingAcceptanceModel,
} from '../../src/services/pileFoundation/records'
import type { PilingApplyDetail, PilingApplyItem, PilingApplyModel } from '../../src/services/pilingApply/records'
import { APPROVAL_DOCUMENT_STATUS } from '../../src/services/workflow/records'
import { omitFields } from '../company/lists'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { incContracts } from './contracts'
import { canSeeDeclaredDocument } from './workflow/declared'

export interface StoredPileDrawing extends PileDrawing {
  ProID: string
  CreateTime: string
}

/** A pile without its status: whether it is declared follows from the declarations. */
export interface StoredPile extends Omit<PilingAcceptanceModel, 'Status'> {
  photos: PilingAcceptanceImg[]
}

export interface StoredPilingDeclaration extends PilingApplyModel {
  PilingApplyID: string
  PilingApplyNo: string
  CreaterID: string
  CreateTime: string
  ProID: string
  /** IDs of the declared piles. */
  piles: string[]
  values: PilingApplyDetail[]
}

export type StoredPileCount = PilingApplyItem & { PilingApplyItemID: string; IncContractID: string }

/** Users who may see a contract see its drawings, its piles and its pile counts. */
const ofContract = { by: 'IncContractID', of: incContracts } as const

export const pileDrawings = defineTable<StoredPileDrawing>('pileDrawing', 'ProjectPicID', ofContract)
export const piles = defineTable<StoredPile>('pile', 'PilingAcceptanceID', ofContract)
/** How many piles of each diameter the drawings of a contract show. */
export const pileCounts = defineTable<StoredPileCount>('pileCount', 'PilingApplyItemID', ofContract)
export const pilingDeclarations = defineTable<StoredPilingDeclaration>(
  'pilingDeclaration',
  'PilingApplyID',
  canSeeDeclaredDocument,
)

const { DRAFT, VOID } = APPROVAL_DOCUMENT_STATUS

export const isDeclarationSubmitted = ({ Status }: Pick<StoredPilingDeclaration, 'Status'>) =>
  Status !== DRAFT && Status !== VOID

/**
 * The submitted declaration of each pile, by the pile's ID, for one contract or for all. Drafts and void declarations
 * don't count.
 */
export function findDeclarationsByPile(
  store: Store,
  IncContractID?: string,
): Map<string, Readonly<StoredPilingDeclaration>> {
  const submitted = store.whole
    .table(pilingDeclarations)
    .where(IncContractID ? { IncContractID } : {})
    .filter(isDeclarationSubmitted)
  return new Map(submitted.flatMap((declaration) => declaration.piles.map((id) => [id, declaration] as const)))
}

/** The piles as phones get them. All must belong to the same contract. */
export function createPileModels(store: Store, rows: readonly Readonly<StoredPile>[]): PilingAcceptanceModel[] {
  const declared = rows[0] ? findDeclarationsByPile(store, rows[0].IncContractID) : new Map()
  return rows.map((pile) => ({
    ...omitFields(pile, 'photos'),
    Status: declared.has(pile.PilingAcceptanceID) ? PILE_STATUS.DECLARED : PILE_STATUS.UNDECLARED,
  }))
}
