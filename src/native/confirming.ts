import { NativeUI } from '@/native/ui'
import type { DialogButton, RichText } from '@/native/ui/extras'

/** Putting the question away is no yes. */
export const isConfirmed = async (
  title: RichText,
  question: RichText,
  action: DialogButton = '确定',
): Promise<boolean> => (await NativeUI.showDialog(title, question, ['取消', action])) === 1

/** The same where a yes deletes work, and looks like it. */
export const isLossConfirmed = (title: RichText, question: RichText, text = '确定') =>
  isConfirmed(title, question, { text, tone: 'loses' })
