import { logFailure } from '@/app/failureLog'
import { ParameterSettingsExtList } from '@/services/dictionaries'
import { SETTINGS } from '@/services/workflow'
import type { FormNode } from './values'

/** Everything but these is a yes, also a setting that the server doesn't have. An empty value may be left out. */
const NO = [false, 0, null, undefined, '']
export const isOn = (value: unknown) => !NO.includes(value as never)

/**
 * What a form needs of the server's settings. A new document does without one that can't be read; a stored one would lose
 * what belongs to it, and doesn't open.
 */
export const settingFor =
  (ID: string, line?: string) =>
  <Setting>(reading: Promise<Setting>, without: Setting): Promise<Setting> =>
    ID
      ? reading
      : reading.catch((error: unknown) => {
          logFailure(error, line)
          return without
        })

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
