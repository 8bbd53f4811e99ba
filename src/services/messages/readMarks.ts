import { EventUtil } from '@/app/events'
import { refusalOf } from '@/app/request'
import { storage } from '@/native/stores'
import { BatchUpdateAppReturnStatus } from '@/services/workbench'
import { Utils } from '@/utils'
import { messageOwner } from './owner'

/** The `PullID`s of messages that were read, but not reported yet, by their owner. */
const KEY = 'readMessagesKey'
type Marks = Record<string, string[]>

/** A server that refuses everything is left in peace after so many requests. */
const REQUESTS_MOST = 20

const marksOf = (owner: string) => storage<Marks>(KEY)?.[owner] ?? []

function change(owner: string, edit: (ids: string[]) => string[]) {
  storage(KEY, { ...storage<Marks>(KEY), [owner]: edit(marksOf(owner)) })
}

export const waitingMarks = () => marksOf(messageOwner())

export const keepMarks = (ids: readonly string[]) =>
  change(messageOwner(), (waiting) => [...new Set([...waiting, ...ids])])

/** Reports what waits. What the server refuses among others is found by halves, so that the others get through. */
export async function reportMarks() {
  const owner = messageOwner()
  const groups = [marksOf(owner)].filter(({ length }) => length)
  for (let request = 0; request < REQUESTS_MOST; request++) {
    const ids = groups.shift()
    if (!ids || EventUtil.NETWORK.NOW === EventUtil.NETWORK.OFFLINE) return
    try {
      await BatchUpdateAppReturnStatus({ PostContent: ids })
      change(owner, (waiting) => waiting.filter((id) => !ids.includes(id)))
    } catch (error) {
      Utils.showErrorTips(error, 'reportMarks')
      if (!refusalOf(error)) return
      const middle = Math.ceil(ids.length / 2)
      if (ids.length > 1) groups.push(ids.slice(0, middle), ids.slice(middle))
    }
  }
}
