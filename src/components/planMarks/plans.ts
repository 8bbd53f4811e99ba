import { shallowReactive } from 'vue'
import { NativeUtil } from '@/native'

/** Plans that are neither on the phone nor to be had at present. */
const missing = shallowReactive(new Set<string>())

/** Answers where the phone has the plan, which records name by its address; empty when it can't be shown. */
export async function findPlan(address: string): Promise<string> {
  const source = address && (await NativeUtil.bindImageSoure({}, 'src', address, false, '', address).catch(() => ''))
  if (source) missing.delete(address)
  else missing.add(address)
  return source
}

/** As far as somebody has looked for it. */
export const isPlanMissing = (address: string) => !address || missing.has(address)
