import { shell } from '@shell'
import { MAX_TEXT_LENGTH } from '@/config/limits'
import type { InputModalExtras } from '@/native/ui/extras'
import { createButton, requireElement } from './shared/elements'
import { showQuestionDialog } from './shared/question'

const CANCELLED = 'none'

const view = shell.views.current()
const { inputTitle, inputType, tips, contentList, isMustSelectTip, verificationCallKey } =
  view.extras as InputModalExtras
const input = requireElement<HTMLInputElement>('input')
input.type = inputType
input.maxLength = MAX_TEXT_LENGTH
input.placeholder = tips
requireElement('#title').textContent = inputTitle

/** Indexes of the chosen tiles, in the order of the taps. */
const picked = new Set<number>()

requireElement('.tiles').append(
  ...contentList.map((label, index) => {
    const tile = createButton(label, () => {
      if (!picked.delete(index)) picked.add(index)
      tile.ariaPressed = String(picked.has(index))
    })
    tile.ariaPressed = 'false'
    return tile
  }),
)

const finish = (val: string | number) => answer({ val, selectIndex: [...picked] })
const cancel = () => finish(CANCELLED)
const answer = showQuestionDialog(input, cancel)

/** The page that opened the dialog calls this when it accepts the entered text. */
shell.expose('backFun', finish)
requireElement('.quiet').addEventListener('click', cancel)
requireElement('form').addEventListener('submit', (event) => {
  event.preventDefault()
  if (isMustSelectTip && !picked.size) shell.toast(isMustSelectTip)
  else view.opener?.call('EventUtil.trigger', verificationCallKey, input.value)
})
