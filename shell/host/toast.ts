const SECONDS = 2

let current: HTMLElement | null = null

export function showToast(text: string) {
  current?.remove()
  const toast = document.createElement('div')
  toast.className = 'phone-toast'
  toast.role = 'status'
  toast.textContent = text
  document.getElementById('phone')!.append(toast)
  current = toast
  setTimeout(() => toast.remove(), (SECONDS + text.length / 15) * 1000)
}
