import { shell } from '@shell'
import { askToConfirmLoss } from '@/native/confirming'
import { deleteDrafts } from '@/services/drafts'
import { logHandledError } from '@/utils'
import { shortenText } from '@/utils/texts'
import type { ListedDraft } from './cards'

/** The question names at most this many of the drafts that wait for their upload. */
const MAX_NAMES = 5
const MAX_NAME_LENGTH = 13

function questionFor(drafts: readonly ListedDraft[]) {
  const queued = drafts.filter(({ isQueued }) => isQueued)
  const question = `将删除${drafts.length}条草稿，删除后无法恢复。`
  if (!queued.length) return question
  const names = queued
    .slice(0, MAX_NAMES)
    .map(({ title, name }) => `\n· ${shortenText(name || title, MAX_NAME_LENGTH)}`)
  const more = queued.length > MAX_NAMES ? '\n…' : ''
  return [question, { strong: `\n其中${queued.length}条正在等待上传：` }, names.join('') + more]
}

/** Deletes the drafts if the user confirms it. Returns whether they are deleted. */
export async function confirmAndDeleteDrafts(drafts: readonly ListedDraft[]): Promise<boolean> {
  if (!(await askToConfirmLoss('删除草稿', questionFor(drafts), '删除'))) return false
  try {
    await deleteDrafts(drafts)
    return true
  } catch (error) {
    logHandledError(error, 'draftList')
    shell.toast('删除失败，草稿仍在')
    return false
  }
}
