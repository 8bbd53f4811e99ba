import { changesOfProjects } from '../../company/changes'
import { plannedPoints } from '../../dictionaries/records'

export const GetList = changesOfProjects(plannedPoints, 'ProID')
