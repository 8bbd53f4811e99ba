import { ParameterSettingsExtList } from '@/services/dictionaries'
import { SETTINGS } from '@/services/workflow'
import type { FormNode } from './values'

/** Everything but these is a yes, also a setting that the server doesn't have. An empty value may be left out. */
const NO = [false, 0, null, undefined, '']
export const isOn = (value: unknown) => !NO.includes(value as never)

/** The roles that people fill on the route, where the server's settings name them. */
export async function confirmerRoles(ItemName: string): Promise<FormNode[]> {
  const roles = await ParameterSettingsExtList({ ItemName, ParameterID: SETTINGS.ROLES, OrderBy: 'Number asc' })
  return roles.map(({ ParameterExtID, ParameterExtName, Value }) => ({
    AccountID: '',
    AccountName: '',
    ParameterExtID,
    ParameterExtName,
    Value,
  }))
}
