import type { PileDrawing } from '@/services/pileFoundation'
import { distinct, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'

type Branch = Pick<PileDrawing, 'ProjectPicID' | 'PicName' | 'IncContractID' | 'ContractName'>

/** The drawings whose name or contract holds the text, each below its contract. */
export function drawingTree(drawings: readonly PileDrawing[], text: string) {
  // One without a name must not hide the others.
  const found = drawings.filter(({ PicName, ContractName }) => [PicName, ContractName].join('\n').includes(text))
  const contracts = distinct(found, 'IncContractID').map(({ IncContractID, ContractName }): Branch => ({
    PicName: ContractName,
    ProjectPicID: IncContractID,
    IncContractID: NO_ID,
    ContractName: '',
  }))
  return Utils.transformTreeData<Branch>([...contracts, ...found], 'PicName', 'desc', 'ProjectPicID', 'IncContractID')
}
