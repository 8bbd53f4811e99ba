import { throwRefusal } from '../envelope'
import type { Store } from '../store/store'

const MAX_ATTEMPTS = 5
const WITHIN = 10 * 60_000

/** Times of recent attempts. They aren't kept in the store, where a refusal would undo them. */
const times = new WeakMap<Store, Map<string, number[]>>()

function recently({ whole }: Store, what: string) {
  const known = times.get(whole) ?? new Map<string, number[]>()
  times.set(whole, known)
  const recent = (known.get(what) ?? []).filter((time) => time > Date.now() - WITHIN)
  return { count: recent.length, add: () => known.set(what, [...recent, Date.now()]), forget: () => known.delete(what) }
}

/** Runs the check `isRight`. After five wrong attempts within ten minutes it refuses further ones, even right ones. */
export function checkWithAttemptLimit(store: Store, what: string, isRight: () => boolean): boolean {
  const { count, add, forget } = recently(store, what)
  if (count >= MAX_ATTEMPTS) throwRefusal('错误次数过多，请10分钟后再试')
  const right = isRight()
  if (right) forget()
  else add()
  return right
}

/** Refuses an action that was already done `most` times within ten minutes. Otherwise counts it. */
export function limitActionFrequency(store: Store, what: string, most = MAX_ATTEMPTS): void {
  const { count, add } = recently(store, what)
  if (count >= most) throwRefusal('操作过于频繁，请10分钟后再试')
  add()
}
