import type { RichText } from '@/native/ui/extras'

export function requireElement<E extends HTMLElement = HTMLElement>(selector: string): E {
  const found = document.querySelector<E>(selector)
  if (!found) throw new Error(`The page has no ${selector}`)
  return found
}

export function createButton(label: string, onClick: () => void): HTMLButtonElement {
  const made = document.createElement('button')
  made.type = 'button'
  made.textContent = label
  made.addEventListener('click', onClick)
  return made
}

function strong(text: string) {
  const made = document.createElement('strong')
  made.textContent = text
  return made
}

export function writeText(target: HTMLElement, text: RichText) {
  const parts = typeof text === 'string' ? [text] : text
  target.replaceChildren(...parts.map((part) => (typeof part === 'string' ? part : strong(part.strong))))
}

export function writeRows(labels: string[], pick: (index: number) => void) {
  requireElement('.rows').replaceChildren(
    ...labels.map((label, index) => {
      const row = document.createElement('li')
      row.append(createButton(label, () => pick(index)))
      return row
    }),
  )
}
