import { refuse } from '../envelope'
import type { Store } from '../store/store'

const MOST = 5
const WITHIN = 10 * 60_000

/** Failed tries by what was tried. They outlast the refusal that takes back everything else. */
const failures = new WeakMap<Store, Map<string, number[]>>()

/** Refuses a sixth try within ten minutes after five wrong ones, even a right one: nobody gets in by guessing. */
export function attempt({ whole }: Store, what: string, isRight: () => boolean): boolean {
  const known = failures.get(whole) ?? new Map<string, number[]>()
  failures.set(whole, known)
  const recent = (known.get(what) ?? []).filter(time => time > Date.now() - WITHIN)
  if (recent.length >= MOST) refuse('错误次数过多，请10分钟后再试')
  const right = isRight()
  if (right) known.delete(what)
  else known.set(what, [...recent, Date.now()])
  return right
}
