import type { PileDrawing } from '@/services/pileFoundation'
import { distinct, Utils } from '@/utils'
import { isThere, NO_ID } from '@/utils/noId'

type Branch = Pick<PileDrawing, 'ProjectPicID' | 'PicName' | 'IncContractID' | 'ContractName'>

/** The drawings whose name or contract holds the text, each below its contract; one without a contract stands by itself. */
export function drawingTree(drawings: readonly PileDrawing[], text: string) {
  // One without a name must not hide the others.
  const found = drawings.filter(({ PicName, ContractName }) => [PicName, ContractName].join('\n').includes(text))
  const underContract = found.filter(({ IncContractID }) => isThere(IncContractID))
  const contracts = distinct(underContract, 'IncContractID').map(({ IncContractID, ContractName }): Branch => ({
    PicName: ContractName,
    ProjectPicID: IncContractID,
    IncContractID: NO_ID,
    ContractName: '',
  }))
  return Utils.transformTreeData<Branch>([...contracts, ...found], 'PicName', 'desc', 'ProjectPicID', 'IncContractID')
}
