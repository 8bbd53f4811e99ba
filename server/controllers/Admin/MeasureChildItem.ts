import { sharedListChangesAction } from '../../company/changes'
import { measureChildItems } from '../../dictionaries/records'

export const GetList = sharedListChangesAction(measureChildItems)
