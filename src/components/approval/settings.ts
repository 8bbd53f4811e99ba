import { logFailure } from '@/app/failureLog'
import { ParameterSettingsExtList } from '@/services/dictionaries'
import { APPROVAL_SETTING_IDS } from '@/services/workflow'
import type { Approver } from './values'

/** The values that switch a setting off. A setting that is missing on the server is read as `[]` and counts as on. */
const OFF_VALUES = [false, 0, null, undefined, '']
export const isSettingOn = (value: unknown) => !OFF_VALUES.includes(value as never)

/**
 * Returns a function that waits for a setting of a form. If the setting can't be read, a new document (empty `ID`) gets
 * `without`. For a stored document the function rejects: without the setting, the form would lose data.
 */
export const createFormSettingReader =
  (ID: string, line?: string) =>
  <Setting>(reading: Promise<Setting>, without: Setting): Promise<Setting> =>
    ID
      ? reading
      : reading.catch((error: unknown) => {
          logFailure(error, line)
          return without
        })

/** Reads which roles must confirm this kind of document on site. Empty if the server's settings name none. */
export async function readApproverRoles(ItemName: string): Promise<Approver[]> {
  const roles = await ParameterSettingsExtList({
    ItemName,
    ParameterID: APPROVAL_SETTING_IDS.ROLES,
    OrderBy: 'Number asc',
  })
  return roles.map(({ ParameterExtID, ParameterExtName, Value }) => ({
    AccountID: '',
    AccountName: '',
    ParameterExtID,
    ParameterExtName,
    Value,
  }))
}
