import { action } from '../../action'
import { filterRows } from '../../company/lists'
import { settingParameters } from '../../dictionaries/records'

type Wish = { ParameterIDList?: string[] } & Record<string, unknown>

export const GetParameter = action<Wish | null>(({ content, store }) => {
  const ids = content?.ParameterIDList
  return filterRows(
    store
      .table(settingParameters)
      .all()
      .filter(({ ParameterID }) => !ids || ids.includes(ParameterID)),
    content,
  )
})
