import { action } from '@/app/request/actions'

/** An entry of a dictionary that the server's settings keep: a label, and the value that documents store. */
export interface ParameterSettingExt {
  ParameterExtID: string
  ParameterExtName: string
  ParameterExtValue?: string | null
  /** Whom the entry belongs to, in dictionaries that are kept for each pile type. */
  ParameterValueID?: string | null
  /** Text of a list: whose people can fill the role that the entry names. */
  Value?: string | null
  IsMust: boolean
  Number: number
}

export interface DictionaryWish {
  /** Not needed where `ParameterValueID` names the owner of the entries. */
  ParameterID?: string
  /** The dictionary, where the parameter has several. */
  ItemName?: string
  ParameterValueID?: string
  OrderBy?: string
}

/** Settlements, payments and invoices share one group of dictionaries. */
export const COST_DICTIONARIES = '5f132450-9cc0-4493-9050-75ba0d1505d9'

const entriesOf = (key: 'GetParameterSettingsExt' | 'ParameterSettingsExtList') => {
  const ask = action<DictionaryWish, ParameterSettingExt[] | null>(key)
  return async (wish: DictionaryWish) => (await ask(wish)) ?? []
}

/** Documents under approval know the same action by the second name. */
export const GetParameterSettingsExt = entriesOf('GetParameterSettingsExt')
export const ParameterSettingsExtList = entriesOf('ParameterSettingsExtList')
