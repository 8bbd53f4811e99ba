import { settingsAction } from './lastAnswers'

/** An entry of a dictionary on the server, e.g. a category of attachments or a role in an approval. */
export interface ParameterSettingExt {
  ParameterExtID: string
  ParameterExtName: string
  ParameterExtValue?: string | null
  /** Id of the entry to which this one belongs: a pile type, or the trade of a kind of worker. */
  ParameterValueID?: string | null
  /** For a role: which kinds of organisation can fill it, as the JSON text of a list, e.g. "[2]" for supervisors. */
  Value?: string | null
  IsMust: boolean
  Number: number
}

export interface DictionaryFilter {
  /** Can be absent if `ParameterValueID` is given. */
  ParameterID?: string
  /** Name of the dictionary, if the parameter has several. */
  ItemName?: string
  ParameterValueID?: string
  OrderBy?: string
}

/** `ParameterID` of the dictionaries for settlements, payments and invoices. */
export const COST_DICTIONARIES_ID = '5f132450-9cc0-4493-9050-75ba0d1505d9'

/** `GetParameterSettingsExt` and `ParameterSettingsExtList` call the same action of the server. */
export const GetParameterSettingsExt = settingsAction<DictionaryFilter, ParameterSettingExt>('GetParameterSettingsExt')
export const ParameterSettingsExtList = settingsAction<DictionaryFilter, ParameterSettingExt>(
  'ParameterSettingsExtList',
)
