import { shell } from '@shell'
import { NativeUI } from '@/native/ui'
import { forOneTap, whileWanted } from '@/native/waiting'
import { COST_DICTIONARIES, GetParameterSettingsExt, type ParameterSettingExt } from '@/services/dictionaries'

/** One of the cost dictionaries, for a form that lets the user choose from it. Where it didn't come, the tap asks again. */
export function useCostEntries(ItemName: string) {
  const read = () =>
    GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES, ItemName }).catch(() => {
      shell.toast(`获取${ItemName}失败`)
      return null
    })
  let entries = read()
  const once = forOneTap()

  /** Null when nothing was chosen. */
  return async (): Promise<ParameterSettingExt | null> => {
    const known = await once(() => whileWanted(async () => (await entries) ?? (await (entries = read()))))
    return known && NativeUI.showList(known, 'ParameterExtName')
  }
}
