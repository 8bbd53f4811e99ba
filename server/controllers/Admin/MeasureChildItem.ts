import { changesOfList } from '../../company/changes'
import { measureChildItems } from '../../dictionaries/records'

export const GetList = changesOfList(measureChildItems)
