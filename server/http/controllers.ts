import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { Action } from '../action'

/** The part of an address before the controller → the folder of its controllers. */
const bases: Record<string, string> = {
  'MORV.Api.Login': 'Login',
  'MORV.Api.Admin': 'Admin',
  'MORV.Api.File': 'File',
  'MORV.Api.Admin.Course': 'Course',
}

const folder = join(import.meta.dirname, '../controllers')

/** "Admin/Engineering/FoundationPit" for each controller that has been written. */
const names = new Set(readdirSync(folder, { recursive: true, encoding: 'utf8' })
  .filter(file => /^[\w/\\]+\.ts$/.test(file))
  .map(file => file.slice(0, -3).replaceAll('\\', '/')))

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
  const address = pathToFileURL(join(folder, controller + '.ts')).href
  const module = await import(/* @vite-ignore */ address) as Record<string, unknown>
  const action = Object.hasOwn(module, name) ? module[name] : null
  return action instanceof Action ? action : null
}
