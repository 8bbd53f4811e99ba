import { shell } from '@shell'
import { LONGEST_TEXT } from '@/config/limits'
import type { InputModalExtras } from '@/native/ui/extras'
import { button, element } from './shared/elements'
import { startQuestion } from './shared/question'

const CANCELLED = 'none'

const view = shell.views.current()
const { inputTitle, inputType, tips, contentList, isMustSelectTip, verificationCallKey } =
  view.extras as InputModalExtras
const input = element<HTMLInputElement>('input')
input.type = inputType
input.maxLength = LONGEST_TEXT
input.placeholder = tips
element('#title').textContent = inputTitle

/** Indexes of the chosen tiles, in the order of the taps. */
const picked = new Set<number>()

element('.tiles').append(
  ...contentList.map((label, index) => {
    const tile = button(label, () => {
      if (!picked.delete(index)) picked.add(index)
      tile.ariaPressed = String(picked.has(index))
    })
    tile.ariaPressed = 'false'
    return tile
  }),
)

const finish = (val: string | number) => answer({ val, selectIndex: [...picked] })
const cancel = () => finish(CANCELLED)
const answer = startQuestion(input, cancel)

/** Called by the page that opened the dialog once it has accepted the entered text. */
shell.expose('backFun', finish)
element('.quiet').addEventListener('click', cancel)
element('form').addEventListener('submit', (event) => {
  event.preventDefault()
  if (isMustSelectTip && !picked.size) shell.toast(isMustSelectTip)
  else view.opener?.call('EventUtil.trigger', verificationCallKey, input.value)
})
