import { shell } from '@shell'
import type { ListExtras } from '@/native/ui/extras'
import { element, writeRows } from './shared/elements'
import { startQuestion } from './shared/question'

const answer = startQuestion(element('.box'))
writeRows((shell.views.current().extras as ListExtras).dialogContent, answer)
element('.mask').addEventListener('click', () => answer(-1))
