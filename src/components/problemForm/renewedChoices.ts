import { presentCheckItem } from '@/services/checkItems'
import { presentPosition } from '@/services/checkProblems'
import { placeValues } from './problemChoices'
import type { ProblemValues } from './problemValues'

const NOWHERE = { BuildingID: '', BuildingName: '', BuildingUnitID: '', UnitName: '' }
const NO_ITEM = { CheckItemID: '', CheckItemName: '', CheckProblemType: null }

const unknown = () => undefined

/**
 * What to change of the place and the check item that a new problem takes over from the last one. Others may have renamed or
 * deleted them since, and a mark on a plan that was replaced would show another spot.
 */
export async function renewedChoices(values: Partial<ProblemValues>): Promise<Partial<ProblemValues>> {
  const { ProID = '', CheckItemID, BuildingID } = values
  const [place, item] = await Promise.all([
    BuildingID ? presentPosition(ProID, values).catch(unknown) : undefined,
    CheckItemID ? presentCheckItem(CheckItemID).catch(unknown) : undefined,
  ])
  return {
    ...(place !== undefined && placeValues(place ?? NOWHERE)),
    ...(item && { CheckItemName: item.CheckItemName }),
    ...(item === null && NO_ITEM),
  }
}
