import { changesOfProjects } from '../../company/changes'
import { checkBatches } from '../../work/checkProblems'

export const SynchronizeCheckBatchList = changesOfProjects(checkBatches, 'ProID')
