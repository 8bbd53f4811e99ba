/*
 * Sends requests to the actions of all controllers and checks two borders: a member of another
 * group neither receives ids hidden from him nor changes hidden rows, and actions that need a
 * right refuse users without it. Requests go straight to `performAction`, without a web server.
 * All tests share one store, filled once, so what one action changes is still there for the next.
 */
import { randomUUID } from 'node:crypto'
import { beforeAll, describe, expect, it, vi } from 'vitest'
import { limitStoreToUser } from './company/access'
import { accounts, type Membership, memberships, organisations, projects } from './company/records'
import { startSignIn } from './company/signIns'
import { State } from './envelope'
import { findAction, loadController, controllerNames, requiredRight } from './http/controllers'
import { performAction } from './http/perform'
import { FileStore } from './objectStorage/files'
import { fillSamples } from './samples/fill'
import { Store } from './store/store'
import { tableDefinitions } from './store/table'

/** All actions of all controllers; new ones are tested without a change here. */
const controllers = await Promise.all(
  [...controllerNames].map(async (name) => [name, await loadController(name)] as const),
)
/**
 * The right is kept beside the path, so that the last test can pick out the actions that need one.
 */
const every = controllers.flatMap(([name, { actions, right }]) =>
  Object.keys(actions).map((action) => ({ path: `${name}/${action}`, right: requiredRight({ right }, action) })),
)

/**
 * The first part of a path decides the address: "Admin/CheckProblem/BatchCreate" becomes
 * "/MORV.Api.Admin/CheckProblem/BatchCreate". A controller with another first part needs an entry
 * here.
 */
const bases: Record<string, string> = {
  Admin: 'MORV.Api.Admin',
  File: 'MORV.Api.File',
  Login: 'MORV.Api.Login',
  Course: 'MORV.Api.Admin.Course',
}
const ID = /[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}/g
/**
 * Searching the JSON text finds ids at any depth, even inside longer strings. Only lower-case ids
 * match.
 */
const idsIn = (value: unknown) => JSON.stringify(value ?? null).match(ID) ?? []

const store = new Store()

/**
 * Performs one action as the application would request it. `saveLocalTime` is different each time,
 * so no two requests are equal.
 */
async function ask(token: string, path: string, PostContent: unknown) {
  const [base = '', ...rest] = path.split('/')
  const action = await findAction(`/${bases[base]}/${rest.join('/')}`)
  const body = Buffer.from(
    JSON.stringify({ Token: token, PostContent, saveLocalTime: randomUUID(), PageNumber: 1, PageSize: 20 }),
  )
  return performAction(action!, {
    query: new URLSearchParams(),
    headers: {},
    body,
    store,
    files: new FileStore(),
    tokenLifetime: 1e9,
  })
}

const signIn = (place: Membership) => store.change(() => startSignIn(store, place, '', 1e9)).token

beforeAll(async () => {
  // The wishes below go to actions they were not made for, and what these log would bury the test
  // report.
  vi.spyOn(console, 'error').mockReturnValue()
  await fillSamples(store)
})

describe('a user of another group', () => {
  /**
   * Tables whose rows only some users may see. The others are open to all, or filtered by the module that owns them.
   */
  const owned = tableDefinitions.filter(({ reach }) => reach !== 'server' && reach !== 'all')
  let token: string
  /** Ids that occur only in rows hidden from this user. */
  let secrets: Set<string>
  // The contents sent to each action, one after the other.
  let wishes: unknown[]
  let isHidden: (definition: (typeof owned)[number], row: object) => boolean
  // A snapshot: for each table, its rows by their key. It holds the row objects themselves, as the
  // test compares them by identity.
  const rowsNow = () =>
    new Map(
      owned.map((each) => [
        each,
        new Map(
          store
            .table(each)
            .all()
            .map((row) => [row[each.key], row]),
        ),
      ]),
    )

  beforeAll(() => {
    const project = store.table(projects).where({ ProName: '滨江澜庭' })[0]!
    const { ID: account } = store.table(accounts).where({ Mobile: '13800000008' })[0]!
    // The account must also have a membership outside the project's group; that one signs in,
    // which makes the project foreign to it.
    const place = store
      .table(memberships)
      .where({ AccountID: account })
      .find(({ TopOrgID }) => TopOrgID !== project.TopOrgID)!
    token = signIn(place)
    const seen = limitStoreToUser(store, account, store.table(organisations).get(place.OrgID)!)
    isHidden = (definition, row) => seen.table(definition).get(String(row[definition.key])) === undefined
    const isPublic = ({ reach }: (typeof owned)[number]) => reach !== 'server'
    // Includes the tables open to all, which `owned` leaves out: ids that can be read there are no
    // secret.
    const visibleIds = new Set([
      place.TopOrgID,
      ...tableDefinitions.filter(isPublic).flatMap((each) => idsIn(seen.table(each).all())),
    ])
    const hidden = owned.flatMap((each) =>
      store
        .table(each)
        .all()
        .filter((row) => isHidden(each, row)),
    )
    // Hidden rows also refer to things this user may see elsewhere. Only ids he can find nowhere
    // else prove a leak.
    secrets = new Set(idsIn(hidden).filter((id) => !visibleIds.has(id)))

    // A hidden row of each table, in the fields in which actions expect ids and records.
    const rows = owned.flatMap((each) => {
      const row = store
        .table(each)
        .all()
        .find((one) => isHidden(each, one))
      // Tables without a hidden row contribute nothing. A table named "plan" would give its row
      // the field "PlanModel".
      return row ? [{ name: each.name[0]!.toUpperCase() + each.name.slice(1), key: each.key, row }] : []
    })
    const ids = Object.fromEntries(rows.map(({ key, row }) => [key, row[key]]))
    const models = Object.fromEntries(rows.map(({ name, row }) => [`${name}Model`, row]))
    // The project's fields come after `ids` and replace fields of the same name, so all wishes
    // built on this one point to the same foreign project.
    const wish = {
      ...ids,
      ProID: project.ProID,
      ProjectID: project.ProID,
      ProjectGuidList: [project.ProID],
      ProjectIDList: [project.ProID],
      OrgID: project.OrgID,
    }
    const whole = { ...wish, ...models }
    // Actions expect a record, a list or a bare id, so each form is sent. Ten ids make 2 + 10 * 2
    // = 22 wishes for every action.
    wishes = [whole, [whole], ...Object.values(ids).flatMap((id) => [id, { ...wish, ID: id }])]
  })

  it.each(every)('gets no foreign data from $path, and changes none', async ({ path }) => {
    const before = rowsNow()
    for (const [number, wish] of wishes.entries()) {
      const { State: state, PostContent } = await ask(token, path, wish)
      // An id that merely comes back from the request tells the user nothing new.
      const sent = new Set(idsIn(wish))
      if (state === State.success)
        expect(
          idsIn(PostContent).filter((id) => secrets.has(id) && !sent.has(id)),
          `wish ${number}`,
        ).toEqual([])
    }
    // New and replaced rows both differ from the earlier object under their key; vanished rows are
    // added from the snapshot. An edit within the same object would not show, so this rests on
    // changed rows being new objects.
    const touched = [...rowsNow()].flatMap(([definition, after]) => {
      const earlier = before.get(definition)!
      const rows = [...after].filter(([key, row]) => earlier.get(key) !== row).map(([, row]) => row)
      const gone = [...earlier].filter(([key]) => !after.has(key)).map(([, row]) => row)
      return [...rows, ...gone].filter((row) => isHidden(definition, row)).map(() => definition.name)
    })
    expect(touched).toEqual([])
  })
})

it('changing actions of an area refuse users without its right', async () => {
  const { TopOrgID } = store.table(projects).where({ ProName: '滨江澜庭' })[0]!
  const placeOf = (Mobile: string) =>
    store.table(memberships).where({ TopOrgID, AccountID: store.table(accounts).where({ Mobile })[0]!.ID })[0]!
  // The record clerk has no rights at all.
  const token = signIn(placeOf('13800000007'))
  const gated = every.filter(({ right }) => right)
  // Without this, the loop would also pass if no action required a right any more.
  expect(gated.length).toBeGreaterThan(30)
  // The content is empty, so `forbidden` shows that the right is checked before the content.
  for (const { path } of gated) expect(await ask(token, path, {}), path).toMatchObject({ State: State.forbidden })
  // A foreman may report problems, but not announce material.
  const foreman = signIn(placeOf('13800000004'))
  expect(await ask(foreman, 'Admin/MaterialAcceptance/Create', {})).toMatchObject({ State: State.forbidden })
  // Here the foreman passes the check of the right, and only the empty content is refused.
  expect(await ask(foreman, 'Admin/CheckProblem/BatchCreate', {})).toMatchObject({ State: State.refused })
})
