import type { WebView } from '@shell'
import { EventUtil } from '@/app/events'
import type { DialogButton, DialogExtras, InputExtras, InputModalExtras, RichText } from './extras'
import { type LabelField, itemLabels } from './labels'
import { openDialogForAnswer, createUniqueId } from './layers'

const CANCELLED = 'none'

/** Shows a dialog and returns the index of the tapped button; -1 when it closes without a tap. */
export async function showDialog(
  title: RichText = '',
  content: RichText = '',
  buttons: DialogButton[] = [],
  onCreated?: (dialog: WebView) => void,
): Promise<number> {
  const extras: DialogExtras = { dialogTitle: title, dialogContent: content, dialogButtons: buttons }
  const { layer, answer } = openDialogForAnswer('dialog', '__dialog_btn_click_callback_', extras)
  onCreated?.(layer)
  return (await answer) as number
}

/** Asks for a text, which may be empty. The field holds `start` at first. Rejects when the user cancels. */
export async function showInput(
  title = '请输入',
  type = 'text',
  placeholder = '',
  max: number | null = null,
  warnTip = '警告',
  start = '',
): Promise<string> {
  const extras: InputExtras = { inputTitle: title, inputType: type, tips: placeholder, max, warnTip, start }
  const answer = await openDialogForAnswer('input', '__input_btn_click_callback_', extras).answer
  if (answer === CANCELLED || answer === -1) throw answer
  return answer as string
}

export interface InputModalAnswer<T> {
  /** A number where the input type is "number". */
  val: string | number
  selectData: T[]
}

const inOrder = <T extends { ObjIndex?: number }>(items: T[]) =>
  items.sort((one, other) => (one.ObjIndex ?? 0) - (other.ObjIndex ?? 0))

/**
 * Asks for a text and a choice among the items; null when cancelled. `verify` must tell the user why it refuses a text;
 * the dialog stays open then.
 */
export async function showInputModal<T extends object>(
  title = '请输入',
  type = 'text',
  placeholder = '请输入',
  verify: (entry: string) => boolean = () => true,
  items: readonly T[] = [],
  labelField: LabelField<T> = 'BuildingName' as LabelField<T>,
  mustSelectTip = '',
): Promise<InputModalAnswer<T> | null> {
  const verificationCallKey = `__input_verification_${createUniqueId()}`
  const extras: InputModalExtras = {
    inputTitle: title,
    inputType: type,
    tips: placeholder,
    contentList: itemLabels(items, labelField),
    isMustSelectTip: mustSelectTip,
    verificationCallKey,
  }
  const { layer, answer } = openDialogForAnswer('inputModal', '__input_btn_click_callback_', extras)
  EventUtil.on<string>(verificationCallKey, (_event, entry) => {
    if (verify(entry)) layer.call('backFun', type === 'number' && entry ? Number(entry) : entry)
  })
  const given = (await answer) as { val: string | number; selectIndex: number[] } | -1
  EventUtil.off(verificationCallKey)
  if (given === -1 || given.val === CANCELLED) return null
  return { val: given.val, selectData: inOrder(given.selectIndex.map((index) => items[index]!)) }
}
