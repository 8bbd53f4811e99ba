import { describeDevice } from '../services/device'

export interface Notice {
  text: string
  detail?: string
  action?: string
  run?: () => void
}

/** Earlier versions can't write files in the way that the database needs. */
const OLDEST_IOS = 16.4

/** Returns a notice that says why the application can't run in this browser; null when it can. */
export function findStartObstacle(): Notice | null {
  if (!isSecureContext) {
    return { text: '此网址不安全，浏览器不允许拍照和保存数据：请改用以 https:// 开头的网址打开。' }
  }
  const { name, version } = describeDevice().os
  if (name === 'iOS' && parseFloat(version) < OLDEST_IOS) {
    return {
      text: `手机系统 iOS ${version} 太旧，不能保存数据：请升级到 iOS ${OLDEST_IOS} 或更高版本；不能再升级的手机，请换用较新的手机。`,
    }
  }
  if (!('serviceWorker' in navigator) || !('locks' in navigator) || !('getDirectory' in (navigator.storage ?? {}))) {
    return { text: '这个浏览器不能在手机上保存数据：请关闭无痕模式，或换用最新版的 Chrome 或 Safari 打开。' }
  }
  return null
}

export function showNotice({ text, detail, action, run }: Notice) {
  const notice = document.createElement('div')
  notice.className = 'phone-notice'
  notice.role = 'alert'
  const sentence = document.createElement('p')
  sentence.textContent = text
  notice.append(sentence)
  if (detail) {
    const small = document.createElement('small')
    small.textContent = detail
    notice.append(small)
  }
  if (action && run) {
    const button = document.createElement('button')
    button.textContent = action
    button.addEventListener('click', run)
    notice.append(button)
  }
  document.getElementById('phone')!.append(notice)
}

/** Shows a notice with one button. Resolves when the user has pressed it, which also removes the notice. */
export function showNoticeUntilConfirmed(text: string, action: string): Promise<void> {
  return new Promise((agreed) => {
    showNotice({
      text,
      action,
      run() {
        document.querySelector('.phone-notice')?.remove()
        agreed()
      },
    })
  })
}
