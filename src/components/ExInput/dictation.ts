import { ref } from 'vue'
import { shell } from '@shell'

const { speech } = shell

/** Speech for a text field: a second call while it listens ends the listening. */
export function useDictation(append: (words: string) => void) {
  const listening = ref(false)

  async function dictate() {
    if (listening.value) return speech.stop()
    if (!speech.available) return shell.toast('当前手机不支持语音输入')
    listening.value = true
    try {
      const words = await speech.listen({ timeout: 60_000 })
      if (words) append(words)
    } catch {
      shell.toast('语音识别时发生错误，无法识别内容')
    } finally {
      listening.value = false
    }
  }

  return { available: speech.available, listening, dictate }
}
