import { shallowReactive } from 'vue'
import { NativeUtil } from '@/native'

/** Addresses of plans that the phone doesn't have and couldn't download. */
const missing = shallowReactive(new Set<string>())

/**
 * Returns the address of the plan's copy on the phone, and downloads the plan if necessary. Returns an empty text if
 * the plan can't be shown.
 */
export async function findPlanOnPhone(address: string): Promise<string> {
  const source = address && (await NativeUtil.bindImageSoure({}, 'src', address, false, '', address).catch(() => ''))
  if (source) missing.delete(address)
  else missing.add(address)
  return source
}

/** True if there is no plan, or if `findPlanOnPhone` has failed to get it. */
export const isPlanMissing = (address: string) => !address || missing.has(address)
