import { shell } from '@shell'
import { NativeUI } from '../ui'

const CANCELLED = 'cancelled'

/** The error when the user leaves the camera or gallery without a picture. It needs no message. */
export const createCancelledError = () => Object.assign(new Error('已取消'), { name: CANCELLED })

export const isCancelledError = (error: unknown) => (error as Error | null)?.name === CANCELLED

/**
 * The reason of an error for the user. The phone's own messages are Chinese; English ones come from the browser and are
 * replaced.
 */
export function errorTextForUser({ message }: Error): string {
  return /[\u4e00-\u9fff]/.test(message) ? message : '手机处理文件时出错'
}

const GIVE_UP = 0

/**
 * Saves a photo or video that exists nowhere else yet. After a failure the user must choose: try again, or give it up;
 * a damaged file is given up at once. Tells him about every failure, so the caller needn't.
 */
export async function saveWithRetries<T>(what: string, save: () => Promise<T>): Promise<T> {
  for (;;) {
    try {
      return await save()
    } catch (error) {
      const reason = errorTextForUser(error as Error)
      if ((error as Error).name === 'EncodingError') {
        shell.toast(`${reason}，请重试`)
        throw error
      }
      const question = `${reason}，${what}还没有保存。`
      let answer
      do answer = await NativeUI.showDialog('提示', question, [{ text: '放弃', tone: 'loses' }, '重试'])
      while (answer < 0)
      if (answer === GIVE_UP) throw error
    }
  }
}
