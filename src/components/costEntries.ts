import { shell } from '@shell'
import { NativeUI } from '@/native/ui'
import { createTapGuard, runUntilDismissed } from '@/native/waiting'
import { COST_DICTIONARIES_ID, GetParameterSettingsExt, type ParameterSettingExt } from '@/services/dictionaries'

/**
 * Loads a cost dictionary, and returns a function that lets the user choose an entry. If loading has failed, that
 * function tries again.
 */
export function useCostEntryChooser(ItemName: string) {
  const read = () =>
    GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES_ID, ItemName }).catch(() => {
      shell.toast(`获取${ItemName}失败`)
      return null
    })
  let entries = read()
  const once = createTapGuard()

  /** Returns null if the user chooses nothing or the entries can't be loaded. */
  return async (): Promise<ParameterSettingExt | null> => {
    const known = await once(() => runUntilDismissed(async () => (await entries) ?? (await (entries = read()))))
    return known && NativeUI.showList(known, 'ParameterExtName')
  }
}
