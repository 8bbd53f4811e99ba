import { NativeUI } from '@/native/ui'
import type { DialogButton, RichText } from '@/native/ui/extras'

/** Asks the user; false also when he closes the dialog without a button. */
export const askToConfirm = async (
  title: RichText,
  question: RichText,
  action: DialogButton = '确定',
): Promise<boolean> => (await NativeUI.showDialog(title, question, ['取消', action])) === 1

/** Asks before work is deleted: the confirming button is coloured as a warning. */
export const askToConfirmLoss = (title: RichText, question: RichText, text = '确定') =>
  askToConfirm(title, question, { text, tone: 'loses' })
