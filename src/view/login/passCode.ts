import { onScopeDispose, ref } from 'vue'
import { shell } from '@shell'
import { GetForgetPasswordPassCode } from '@/services/account'

const PAUSE = 60
const SECOND = 1000

/**
 * Requests codes, which arrive by text message. After each request, even a failed one, the user must wait for a minute.
 */
export function usePasswordResetCode() {
  const secondsLeft = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function startPause() {
    const end = performance.now() + PAUSE * SECOND
    secondsLeft.value = PAUSE
    // Doesn't count the ticks: the timer stands still while the user reads the message in another application.
    timer = setInterval(() => {
      secondsLeft.value = Math.max(0, Math.ceil((end - performance.now()) / SECOND))
      if (!secondsLeft.value) clearInterval(timer)
    }, SECOND)
  }

  async function send(mobile: string) {
    startPause()
    try {
      await GetForgetPasswordPassCode(mobile)
      shell.toast('发送成功，请注意接收短信')
    } catch {
      shell.toast('发送失败')
    }
  }

  onScopeDispose(() => clearInterval(timer))
  return { secondsLeft, send }
}
