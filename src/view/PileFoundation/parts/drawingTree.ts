import type { PileDrawing } from '@/services/pileFoundation'
import { distinct, Utils } from '@/utils'
import { isRealId, NO_ID } from '@/utils/noId'

type Branch = Pick<PileDrawing, 'ProjectPicID' | 'PicName' | 'IncContractID' | 'ContractName'>

/**
 * A tree of the drawings whose name or contract contains the text. Drawings without a contract are at the top level.
 */
export function pileDrawingTree(drawings: readonly PileDrawing[], text: string) {
  // Joins the names because one of them may be null.
  const matches = drawings.filter(({ PicName, ContractName }) => [PicName, ContractName].join('\n').includes(text))
  const underContract = matches.filter(({ IncContractID }) => isRealId(IncContractID))
  const contracts = distinct(underContract, 'IncContractID').map(({ IncContractID, ContractName }): Branch => ({
    PicName: ContractName,
    ProjectPicID: IncContractID,
    IncContractID: NO_ID,
    ContractName: '',
  }))
  return Utils.transformTreeData<Branch>([...contracts, ...matches], 'PicName', 'desc', 'ProjectPicID', 'IncContractID')
}
