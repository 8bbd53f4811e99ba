import { shell } from '@shell'
import type { ListExtras } from '@/native/ui/extras'
import { element, writeRows, writeText } from './shared/elements'
import { startQuestion } from './shared/question'

export const answer = startQuestion(element('.box'))
const { dialogContent, empty } = shell.views.current().extras as ListExtras
if (dialogContent.length) writeRows(dialogContent, answer)
else writeText(element('.rows'), empty)
element('.mask').addEventListener('click', () => answer(-1))
