import { shell } from '@shell'
import type { ListExtras } from '@/native/ui/extras'
import { requireElement, writeRows, writeText } from './shared/elements'
import { showQuestionDialog } from './shared/question'

export const closeWithAnswer = showQuestionDialog(requireElement('.box'))
const { dialogContent, empty } = shell.views.current().extras as ListExtras
if (dialogContent.length) writeRows(dialogContent, closeWithAnswer)
else writeText(requireElement('.rows'), empty)
requireElement('.mask').addEventListener('click', () => closeWithAnswer(-1))
