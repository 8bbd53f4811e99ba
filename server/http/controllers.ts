import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { Action } from '../action'
import { requireSignedInUser } from '../company/signIns'

/** The first part of an action's address → the folder of its controllers. */
const bases: Record<string, string> = {
  'MORV.Api.Login': 'Login',
  'MORV.Api.Admin': 'Admin',
  'MORV.Api.File': 'File',
  'MORV.Api.Admin.Course': 'Course',
}

const folder = join(import.meta.dirname, '../controllers')

/** Names of actions that only read. They don't need the right that a controller names for all its actions. */
const READING = /^(Get|Sync|Load)|List$/

/** The path of each controller below `server/controllers`, e.g. "Admin/Engineering/FoundationPit". */
export const controllerNames = new Set(
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => /^[\w/\\]+\.ts$/.test(file))
    .map((file) => file.slice(0, -3).replaceAll('\\', '/')),
)

export interface Controller {
  actions: Record<string, Action>
  /**
   * The authority code that all changing actions of the controller require, e.g. '800102'; or a code for single
   * actions, e.g. `{ Create: '800105' }`.
   */
  right?: string | Record<string, string>
}

export const requiredRight = ({ right }: Pick<Controller, 'right'>, action: string): string | undefined =>
  typeof right === 'object' ? right[action] : changes(action) ? right : undefined

const loaded = new Map<string, Promise<Controller>>()

/** Keeps loaded controllers: importing one again takes a test runner a millisecond per request. */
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
    requireSignedInUser(call.store, call.token).requireRight(right)
    return action.run(call)
  })

/**
 * "/MORV.Api.Admin/Account/CheckLogin" → the action `CheckLogin` of controllers/Admin/Account.ts. Null if the action
 * doesn't exist, undefined if the path doesn't begin with a key of `bases`.
 */
export async function findAction(path: string): Promise<Action | null | undefined> {
  const [, base = '', ...rest] = path.split('/')
  if (!Object.hasOwn(bases, base)) return undefined
  const name = rest.pop() ?? ''
  const controller = [bases[base], ...rest].join('/')
  if (!controllerNames.has(controller)) return null
  const { actions, ...gate } = await loadController(controller)
  const action = Object.hasOwn(actions, name) ? actions[name]! : null
  const right = requiredRight(gate, name)
  return action && right ? withRight(action, right) : action
}
