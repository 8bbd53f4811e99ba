import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { Action } from '../action'
import { askerOf } from '../company/signIns'

/** The part of an address before the controller → the folder of its controllers. */
const bases: Record<string, string> = {
  'MORV.Api.Login': 'Login',
  'MORV.Api.Admin': 'Admin',
  'MORV.Api.File': 'File',
  'MORV.Api.Admin.Course': 'Course',
}

const folder = join(import.meta.dirname, '../controllers')

/** Their names say that they change nothing. */
const READING = /^(Get|Sync|Load)|List$/

/** "Admin/Engineering/FoundationPit" for each controller that has been written. */
export const names = new Set(
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => /^[\w/\\]+\.ts$/.test(file))
    .map((file) => file.slice(0, -3).replaceAll('\\', '/')),
)

export interface Controller {
  actions: Record<string, Action>
  /**
   * The authority code that somebody needs to change anything here, `export const right = '800102'`, or what he needs
   * for single actions, where a record names whose turn the others are: `{ Create: '800105' }`.
   */
  right?: string | Record<string, string>
}

export const rightFor = ({ right }: Pick<Controller, 'right'>, action: string): string | undefined =>
  typeof right === 'object' ? right[action] : changes(action) ? right : undefined

const loaded = new Map<string, Promise<Controller>>()

/** Every request asks for one, and importing even what is there takes a test runner a millisecond. */
export function loadController(name: string): Promise<Controller> {
  const controller = loaded.get(name) ?? importController(name)
  loaded.set(name, controller)
  return controller
}

async function importController(name: string): Promise<Controller> {
  const address = pathToFileURL(join(folder, name + '.ts')).href
  const { right, ...module } = (await import(/* @vite-ignore */ address)) as Record<string, unknown>
  const actions = Object.entries(module).filter((entry): entry is [string, Action] => entry[1] instanceof Action)
  return { actions: Object.fromEntries(actions), right: right as Controller['right'] }
}

const changes = (action: string) => !READING.test(action)

const withRight = (action: Action, right: string) =>
  new Action((call) => {
    askerOf(call.store, call.token).need(right)
    return action.run(call)
  })

/**
 * "/MORV.Api.Admin/Account/CheckLogin" → the action `CheckLogin` of controllers/Admin/Account.ts. Null for one that
 * nobody has written yet, undefined for an address outside the actions.
 */
export async function findAction(path: string): Promise<Action | null | undefined> {
  const [, base = '', ...rest] = path.split('/')
  if (!Object.hasOwn(bases, base)) return undefined
  const name = rest.pop() ?? ''
  const controller = [bases[base], ...rest].join('/')
  if (!names.has(controller)) return null
  const { actions, ...gate } = await loadController(controller)
  const action = Object.hasOwn(actions, name) ? actions[name]! : null
  const right = rightFor(gate, name)
  return action && right ? withRight(action, right) : action
}
