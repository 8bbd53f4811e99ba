import { expect, it } from 'vitest'
import { addSampleCompany } from '../company/company'
import { accounts, projects } from '../company/records'
import { Store } from '../store/store'
import { assignTasks, sendMessage, sentMessages, type WorkStep, userTasks } from './tasks'

it('a step of a record closes the to-do of the last person and opens one for the next', () => {
  const store = new Store()
  store.change(() => addSampleCompany(store))
  const [first, second] = store
    .table(accounts)
    .all()
    .map(({ ID }) => ID) as [string, string]
  const [place] = store.table(projects).all()
  const step = (next: string[], record = 'problem'): WorkStep => ({
    module: 1,
    record,
    place: place!,
    next,
    title: '待整改',
    text: '外墙渗水',
    code: 1,
  })
  const open = () =>
    store
      .table(userTasks)
      .where({ Status: 1 })
      .map((task) => [task.AccountID, task.BusinessTableID])
  const unread = () =>
    store
      .table(sentMessages)
      .all()
      .filter(({ state }) => state !== 'read')
      .map(({ AccountID, message }) => [AccountID, message.ID])
  const take = (...steps: WorkStep[]) => store.change(() => steps.forEach((each) => assignTasks(store, each)))

  take(step([first, first]), step([first], 'other'))
  expect(open()).toEqual([
    [first, 'problem'],
    [first, 'other'],
  ])
  take(step([second]))
  expect(open()).toEqual([
    [first, 'other'],
    [second, 'problem'],
  ])
  expect(unread()).toEqual(open())
  // The first person now only gets a copy. It stays unread when the work on the record ends.
  store.change(() => sendMessage(store, first, step([])))
  take(step([]))
  expect(open()).toEqual([[first, 'other']])
  expect(unread()).toEqual([...open(), [first, 'problem']])
})
