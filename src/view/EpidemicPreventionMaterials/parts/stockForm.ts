import { ref, toRef, watch } from 'vue'
import { EventUtil } from '@/app/events'
import { isOffline } from '@/app/online'
import { followToday } from '@/app/presentTime'
import { returnResultTo } from '@/components/chooser'
import { type Form, useForm } from '@/components/form'
import { useLeaveGuard } from '@/components/leaving'
import { useLoader } from '@/components/list'
import { askToConfirm } from '@/native/confirming'
import { runWithWaitingLayer } from '@/native/waiting'
import { useQuery } from '@/router/query'
import {
  MaterialInventoryBatchSave,
  type MaterialLine,
  readPreventionMaterialNeeds,
  stockLinesWithBothQuantities,
  dayWithSlashes,
  readPreventionStockOfDay,
  readPreventionStockOfDayOrLast,
} from '@/services/epidemicPrevention'
import { currentProject } from '@/services/projects'
import { todayText } from '@/utils'
import { isSameContent, mergeThreeWay } from '@/utils/threeWay'

const REPLACE = '当前项目下今日已存在盘点记录，重新提交将覆盖原有记录，是否继续。'

interface StockValues {
  day: string
  lines: MaterialLine[]
}

type Stock = Awaited<ReturnType<typeof readPreventionStockOfDayOrLast>>

const countOf = ({ counts }: Stock, { AntiepidemicMaterialID: id }: MaterialLine) =>
  counts.find(({ AntiepidemicMaterialID }) => AntiepidemicMaterialID === id)

/** Returns the line with the quantities from `serverStock`. Keeps a needed quantity that is calculated. */
function withCount(serverStock: Stock, line: MaterialLine): MaterialLine {
  const count = countOf(serverStock, line)
  const NeedQuantity = line.Value ? line.NeedQuantity : (count?.NeedQuantity ?? null)
  return { ...line, NeedQuantity, StockQuantity: count?.StockQuantity ?? null }
}

/** Whether a line has only one of the two quantities that the user enters. A calculated need isn't one of them. */
const isHalfFilled = ({ Value, NeedQuantity, StockQuantity }: MaterialLine) =>
  !Value && (NeedQuantity === null) !== (StockQuantity === null)

/** The form in which the user enters the materials in stock on a day. */
export function useMaterialStockForm() {
  const { CheckDate, path } = useQuery({ CheckDate: 'text', path: 'text' })
  const { ProID: ProjectID = '', ProName: ProjectName = '' } = currentProject() ?? {}
  /** The server already has a count for this day. */
  const isCounted = ref(false)
  /** The lines as they were loaded for the day, without the user's changes. */
  let begun: MaterialLine[] = []
  const hasTyped = () => !isSameContent(values.lines, begun)

  useLeaveGuard({ hasWork: hasTyped, isSending: () => form.busy })
  const form: Form<StockValues> = useForm<StockValues>({
    values: { day: '', lines: [] },
    async loadRecord() {
      begun = await readPreventionMaterialNeeds(ProjectID)
      return { lines: begun, day: CheckDate || todayText() }
    },
    checks: [
      [() => stock.data, '当日库存还没有加载，请稍后再提交'],
      [({ lines }) => stockLinesWithBothQuantities(lines).length && !lines.some(isHalfFilled), '请输入需求量和库存量'],
    ],
    async confirmSending() {
      if (!isOffline()) await catchUp()
      return !isCounted.value || askToConfirm('操作确认', REPLACE, '提交')
    },
    send: ({ day, lines }) =>
      MaterialInventoryBatchSave({
        ProjectID,
        ProjectName,
        CheckDate: dayWithSlashes(day),
        DetailList: stockLinesWithBothQuantities(lines),
      }),
    texts: { sent: '上传成功', failed: () => undefined, offline: '网络错误' },
    // Only `useLeaveGuard` above asks before the user leaves: the form would count the loaded stock as his input.
    leavesWithoutAsking: true,
    done: () => returnResultTo(path, EventUtil.ENUMS.REFRESH_LIST),
  })
  const { values } = form
  followToday(toRef(values, 'day'), hasTyped)

  const stock = useLoader({
    silent: true,
    waiting: '',
    query: () => (form.ready ? values.day : null),
    load: (day) => readPreventionStockOfDayOrLast(ProjectID, day),
  })

  /** Fills in the figures of the server. If `keepsTyped` is set, figures that the user has typed stay. */
  function fillIn(serverStock: Stock, keepsTyped: boolean) {
    const counted = () => values.lines.map((line) => withCount(serverStock, line))
    values.lines = keepsTyped
      ? mergeThreeWay(begun, values.lines, counted(), { idOf: (line) => line.AntiepidemicMaterialID }).value
      : counted()
    begun = counted()
  }

  const isOfDay = (serverStock: Stock) => serverStock.isOfDay && values.lines.some((line) => countOf(serverStock, line))

  watch(
    () => stock.data,
    (serverStock) => {
      if (!serverStock) return
      isCounted.value = isOfDay(serverStock)
      fillIn(serverStock, !isCounted.value)
    },
  )

  /** Another user may have counted the day meanwhile: takes over his figures where this user has typed none. */
  async function catchUp() {
    const serverStock = await runWithWaitingLayer(() => readPreventionStockOfDay(ProjectID, values.day))
    isCounted.value = isOfDay(serverStock)
    if (isCounted.value) fillIn(serverStock, true)
  }

  return { form, stock }
}
