function check(pattern: RegExp) {
  function matches(text: string): boolean
  function matches(text: string, answerPattern: true): RegExp
  function matches(text: string, answerPattern = false) {
    return answerPattern ? pattern : pattern.test(text)
  }
  return matches
}

const CHARACTER_CLASSES = [/\d/, /[a-zA-Z]/, /\W/]

export const Regex = {
  checkPhoneStr: check(/^1[3456789]\d{9}$/),
  checkEmailStr: check(/[a-zA-Z0-9]{1,10}@[a-zA-Z0-9]{1,5}\.[a-zA-Z0-9]{1,5}/),
  checkIDCardCode: check(/(^\d{15}$)|(^\d{18}$)|(^\d{17}(\d|X|x)$)/),
  checkHkongMacaoCode: check(/^[HMhm]{1}([0-9]{10}|[0-9]{8})$/),
  /**
   * Strength of a password: 0 if it has less than 6 characters, else the number of character kinds in it, at most 3.
   */
  checkCodeLevel: (text: string) =>
    text?.length >= 6 ? CHARACTER_CLASSES.filter((kind) => kind.test(text)).length : 0,
}
