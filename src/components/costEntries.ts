import { shell } from '@shell'
import { NativeUI } from '@/native/ui'
import { forOneTap, whileWanted } from '@/native/waiting'
import { COST_DICTIONARIES, GetParameterSettingsExt, type ParameterSettingExt } from '@/services/dictionaries'

/**
 * Loads a cost dictionary, and returns a function that lets the user choose an entry. If loading has failed, that
 * function tries again.
 */
export function useCostEntries(ItemName: string) {
  const read = () =>
    GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES, ItemName }).catch(() => {
      shell.toast(`获取${ItemName}失败`)
      return null
    })
  let entries = read()
  const once = forOneTap()

  /** Returns null if the user chooses nothing or loading fails. */
  return async (): Promise<ParameterSettingExt | null> => {
    const known = await once(() => whileWanted(async () => (await entries) ?? (await (entries = read()))))
    return known && NativeUI.showList(known, 'ParameterExtName')
  }
}
