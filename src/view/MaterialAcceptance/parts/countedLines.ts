import { isOffline } from '@/app/online'
import { whileWaiting } from '@/components/waiting'
import { getMaterialAcceptanceDetail, type MaterialAcceptanceItem, MATERIAL_STATUS } from '@/services/materialAcceptance'
import { isSame } from '@/utils/threeWay'
import { UserError } from '@/utils/userError'
import { type ShownMaterial, withReceived } from './materialRecord'

type Line = ShownMaterial['items'][number]

const idOf = ({ MaterialAcceptanceItemID }: MaterialAcceptanceItem) => MaterialAcceptanceItemID

/** What somebody has counted stays with its line, as far as so much is still to come. */
export function layCounts(seen: readonly Line[], counted: readonly Line[], now: readonly Line[]): Line[] {
  const find = (lines: readonly Line[], line: Line) => lines.find((other) => idOf(other) === idOf(line))
  return now.map((line) => {
    const [before, own] = [find(seen, line), find(counted, line)]
    if (!before || !own || own.ReceiptNumber === before.ReceiptNumber) return { ...line }
    return { ...line, ReceiptNumber: Math.min(own.ReceiptNumber, Number(line.EntryNumber) || Infinity) }
  })
}

/** Whoever counts by lines that a colleague has changed meanwhile sees them as they are, and confirms those. */
export async function refuseOldLines(record: ShownMaterial): Promise<void> {
  if (isOffline()) return
  // Sending tells what is wrong with the line.
  const found = await whileWaiting(() => getMaterialAcceptanceDetail(record.model.MaterialAcceptanceID)).catch(() => null)
  if (found?.MaterialAcceptanceModel.Status !== MATERIAL_STATUS.ARRIVAL) return
  const now = withReceived(found.MaterialAcceptanceModel, found.ItemList)
  if (isSame(now, record.seen)) return
  record.items = layCounts(record.seen, record.items, now)
  record.seen = now
  throw new UserError(`${found.MaterialAcceptanceModel.UpdateName || '其他人'}修改了材料明细，请核对后再提交`)
}
