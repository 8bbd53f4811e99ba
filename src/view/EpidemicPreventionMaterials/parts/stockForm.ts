import { ref, watch } from 'vue'
import { EventUtil } from '@/app/events'
import { isOffline } from '@/app/online'
import { answerTo } from '@/components/chooser'
import { type Form, useForm } from '@/components/form'
import { useLeaving } from '@/components/leaving'
import { useLoader } from '@/components/list'
import { isConfirmed } from '@/native/confirming'
import { whileWaiting } from '@/native/waiting'
import { useQuery } from '@/router/query'
import {
  MaterialInventoryBatchSave,
  type MaterialLine,
  neededMaterials,
  sentLines,
  slashDay,
  stockOfDay,
  stockToBegin,
} from '@/services/epidemicPrevention'
import { currentProject } from '@/services/projects'
import { today } from '@/utils'
import { layOver } from '@/utils/threeWay'

const REPLACE = '当前项目下今日已存在盘点记录，重新提交将覆盖原有记录，是否继续。'

interface StockValues {
  day: string
  lines: MaterialLine[]
}

type Stock = Awaited<ReturnType<typeof stockToBegin>>

const countOf = ({ counts }: Stock, { AntiepidemicMaterialID: id }: MaterialLine) =>
  counts.find(({ AntiepidemicMaterialID }) => AntiepidemicMaterialID === id)

/** With the day's own figures. A day without a count has the last stock alone, and the needs that were typed since `before`. */
function counted(found: Stock, line: MaterialLine, before?: MaterialLine): MaterialLine {
  const count = countOf(found, line)
  const typed = line.NeedQuantity === before?.NeedQuantity ? null : line.NeedQuantity
  const NeedQuantity = line.Value ? line.NeedQuantity : found.isOfDay ? (count?.NeedQuantity ?? null) : typed
  return { ...line, NeedQuantity, StockQuantity: count?.StockQuantity ?? null }
}

/** One day's count of the materials. */
export function useStockForm() {
  const { CheckDate, path } = useQuery({ CheckDate: 'text', path: 'text' })
  const { ProID: ProjectID = '', ProName: ProjectName = '' } = currentProject() ?? {}
  const hasTyped = ref(false)
  /** The day already has a count. */
  const isCounted = ref(false)
  /** What the day began with on this page. */
  let begun: MaterialLine[] = []

  useLeaving({ hasWork: () => hasTyped.value, isSending: () => form.busy })
  const form: Form<StockValues> = useForm<StockValues>({
    values: { day: '', lines: [] },
    start: async () => ({
      lines: await neededMaterials(ProjectID),
      day: CheckDate || today(),
    }),
    checks: [
      [() => stock.data, '当日库存还没有加载，请稍后再提交'],
      [({ lines }) => sentLines(lines).length, '请输入需求量和库存量'],
    ],
    async agree() {
      if (!isOffline()) await catchUp()
      return !isCounted.value || isConfirmed('操作确认', REPLACE, '提交')
    },
    send: ({ day, lines }) =>
      MaterialInventoryBatchSave({
        ProjectID,
        ProjectName,
        CheckDate: slashDay(day),
        DetailList: sentLines(lines),
      }),
    texts: { sent: '上传成功', failed: () => undefined, offline: '网络错误' },
    // The stock that the day begins with is no work of the user's.
    free: true,
    done() {
      hasTyped.value = false
      answerTo(path, EventUtil.ENUMS.REFRESH_LIST)
    },
  })
  const { values } = form

  const stock = useLoader({
    silent: true,
    waiting: '',
    query: () => (form.ready ? values.day : null),
    load: (day) => stockToBegin(ProjectID, day),
  })

  const isOfDay = (found: Stock) => found.isOfDay && values.lines.some((line) => countOf(found, line))

  watch(
    () => stock.data,
    (found) => {
      if (!found) return
      isCounted.value = isOfDay(found)
      const lines = values.lines.map((line, place) => counted(found, line, begun[place]))
      // What was typed is no figure of the day.
      begun = lines.map((line) => counted(found, line, line))
      values.lines = lines
      // Only a typed need can outlast a change of the day.
      hasTyped.value = lines.some(({ NeedQuantity }, place) => NeedQuantity !== begun[place]!.NeedQuantity)
    },
  )

  /** Somebody may have counted the day meanwhile: where nothing was typed here, his figures stand. */
  async function catchUp() {
    const found = await whileWaiting(() => stockOfDay(ProjectID, values.day))
    isCounted.value = isOfDay(found)
    if (!isCounted.value) return
    const now = values.lines.map((line, place) => counted(found, line, begun[place]))
    values.lines = layOver(begun, values.lines, now, { idOf: (line) => line.AntiepidemicMaterialID }).value
  }

  return {
    form,
    stock,
    noteTyping() {
      hasTyped.value = true
    },
  }
}
