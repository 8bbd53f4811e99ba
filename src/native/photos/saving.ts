import { shell } from '@shell'
import { NativeUI } from '../ui'

const CANCELLED = 'cancelled'

/** What a turned-back camera or gallery rejects with; nobody needs to hear of it. */
export const cancellation = () => Object.assign(new Error('已取消'), { name: CANCELLED })

export const isCancelled = (error: unknown) => (error as Error | null)?.name === CANCELLED

/** The phone's own errors speak to the user, those of the browser speak English. */
export function spokenReason({ message }: Error): string {
  return /[\u4e00-\u9fff]/.test(message) ? message : '手机处理文件时出错'
}

const GIVE_UP = 0

/**
 * Saves what exists nowhere else yet, a photo or a video: it stays at hand until it is saved or the user gives it up.
 * A tap beside the question doesn't count as that. Whoever calls this need not tell of a failure again.
 */
export async function saveWithRetries<T>(what: string, save: () => Promise<T>): Promise<T> {
  for (;;) {
    try {
      return await save()
    } catch (error) {
      const reason = spokenReason(error as Error)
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
