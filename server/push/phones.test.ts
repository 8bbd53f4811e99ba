import type { ServerResponse } from 'node:http'
import { expect, it } from 'vitest'
import { addSampleCompany } from '../company/company'
import { accounts, memberships, projects } from '../company/records'
import { startSignIn } from '../company/signIns'
import { Store } from '../store/store'
import { assignTasks } from '../work/tasks'
import { PushService } from './phones'

/** Connects a phone, and returns the list that collects the messages it gets. */
function listen(phones: PushService, clientID: string): string[] {
  const heard: string[] = []
  const write = (text: string) => {
    if (text.startsWith('data:')) heard.push(text)
  }
  phones.listen(clientID, { writeHead: () => undefined, write, on: () => undefined } as unknown as ServerResponse)
  return heard
}

it('the next person for a record gets one message, only on the phone that is signed in to the group of the record', () => {
  const store = new Store()
  store.change(() => addSampleCompany(store))
  const [account] = store.table(accounts).where({ Mobile: '13800000008' })
  const places = store.table(memberships).where({ AccountID: account!.ID })
  store.change(() => places.forEach((place) => startSignIn(store, place, place.TopOrgID, 1000)))
  const phones = new PushService(store)
  const heard = places.map(({ TopOrgID }) => listen(phones, TopOrgID))

  const place = store
    .table(projects)
    .all()
    .find(({ TopOrgID }) => TopOrgID === places[0]!.TopOrgID)!
  store.change(() =>
    assignTasks(store, {
      module: 1,
      record: 'problem',
      place,
      next: [account!.ID],
      title: '待整改',
      text: '渗水 100%',
      code: 1,
    }),
  )
  phones.sendNewMessages()
  phones.sendNewMessages()
  expect(heard.map(({ length }) => length)).toEqual([1, 0])
  expect(heard[0]![0]).toContain(encodeURIComponent('渗水 100%'))
})
