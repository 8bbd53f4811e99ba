import { ref } from 'vue'
import { shell } from '@shell'
import { delaySubmitUntil } from '../form/arriving'

const { speech } = shell

/** Matches the error of a browser that may not use the microphone. */
const REFUSED = /not-allowed/

/** Dictation for a text field. Calling `dictate` again while it listens ends the listening. */
export function useDictation(append: (words: string) => void) {
  const listening = ref(false)

  async function hear() {
    const words = await speech.listen({ timeout: 60_000 })
    if (words) append(words)
  }

  async function dictate() {
    if (listening.value) return speech.stop()
    if (!speech.available) return shell.toast('当前手机不支持语音输入')
    listening.value = true
    try {
      await delaySubmitUntil(hear())
    } catch (error) {
      shell.toast('语音识别时发生错误，无法识别内容')
      if (REFUSED.test((error as Error).message)) shell.toast('请在浏览器的网站设置和手机的系统设置中允许使用麦克风')
    } finally {
      listening.value = false
    }
  }

  return { available: speech.available, listening, dictate }
}
