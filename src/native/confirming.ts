import { NativeUI } from '@/native/ui'
import type { RichText } from '@/native/ui/extras'

/** Putting the question away is no yes. */
export const isConfirmed = async (title: RichText, question: RichText, action = '确定'): Promise<boolean> =>
  await NativeUI.showDialog(title, question, ['取消', action]) === 1
