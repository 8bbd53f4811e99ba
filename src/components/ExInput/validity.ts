/** A kind of text by its name, or the page's own check. */
export type TextKind = 'email' | 'china-mobile' | 'china-name' | ((text: string) => { valid: boolean; msg?: string })

const KINDS = {
  email: [/^[^\s@]+@[^\s@]+\.[^\s@]+$/, '请填写正确的邮箱'],
  'china-mobile': [/^1\d{10}$/, '请填写正确的手机号码'],
  'china-name': [/^[\u4e00-\u9fa5·]{2,}$/, '请填写中文姓名'],
} as const

export interface TextRules {
  isType?: TextKind
  required?: boolean
  min?: number
}

/** Returns a message about the first mistake in the text; '' if there is none. */
export function findTextMistake(text: string, { isType, required, min }: TextRules): string {
  if (!text) return required ? '请填写内容' : ''
  if (min && text.length < min) return `至少填写${min}个字符`
  if (typeof isType === 'function') {
    const { valid, msg = '请检查内容' } = isType(text)
    return valid ? '' : msg
  }
  const kind = isType && KINDS[isType]
  return kind && !kind[0].test(text) ? kind[1] : ''
}

/** Formats the digits of a text by a mask such as "999 9999", in which each nine stands for a digit. */
export function applyDigitMask(text: string, mask: string): string {
  const digits = [...text.replace(/\D/g, '')]
  let laid = ''
  for (const sign of mask) {
    if (!digits.length) break
    laid += sign === '9' ? digits.shift()! : sign
  }
  return laid
}
