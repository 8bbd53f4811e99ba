import { ref, shallowRef, watch } from 'vue'
import { EventUtil } from '@/app/events'
import { answerTo } from '@/components/chooser'
import { type Form, useForm } from '@/components/form'
import { useLeaving } from '@/components/leaving'
import { useLoader } from '@/components/list'
import { isConfirmed } from '@/native/confirming'
import { useQuery } from '@/router/query'
import {
  MaterialInventoryBatchSave, type MaterialLine, neededMaterials, sentLines, slashDay, stockToBegin,
} from '@/services/epidemicPrevention'
import { currentProject } from '@/services/projects'
import { today } from '@/utils'

const REPLACE = '当前项目下今日已存在盘点记录，重新提交将覆盖原有记录，是否继续。'

interface StockValues {
  day: string
  lines: MaterialLine[]
}

/** One day's count of the materials. */
export function useStockForm() {
  const { CheckDate, path } = useQuery({ CheckDate: 'text', path: 'text' })
  const { ProID: ProjectID = '', ProName: ProjectName = '' } = currentProject() ?? {}
  const hasTyped = ref(false)
  /** The day already has a count. */
  const isCounted = ref(false)
  /** By material, what somebody entered for the day before. The new count takes its place, and must not lose it. */
  const earlierNeeds = shallowRef(new Map<string, number | null>())
  const withNeed = (line: MaterialLine): MaterialLine =>
    ({ ...line, NeedQuantity: line.NeedQuantity ?? earlierNeeds.value.get(line.AntiepidemicMaterialID) ?? null })

  useLeaving({ hasWork: () => hasTyped.value })
  const form: Form<StockValues> = useForm<StockValues>({
    values: { day: '', lines: [] },
    start: async () => ({
      lines: await neededMaterials(ProjectID), day: CheckDate || today(),
    }),
    checks: [
      [() => stock.data, '当日库存还没有加载，请稍后再提交'],
      [({ lines }) => sentLines(lines.map(withNeed)).length, '请输入需求量和库存量'],
    ],
    agree: async () => !isCounted.value || await isConfirmed('操作确认', REPLACE, '提交'),
    send: ({ day, lines }) =>
      MaterialInventoryBatchSave({ ProjectID, ProjectName, CheckDate: slashDay(day), DetailList: sentLines(lines.map(withNeed)) }),
    texts: { sent: '上传成功', failed: () => undefined },
    // The stock that the day begins with is no work of the user's.
    free: true,
    done() {
      hasTyped.value = false
      answerTo(path, EventUtil.ENUMS.REFRESH_LIST)
    },
  })
  const { values } = form

  const stock = useLoader({
    silent: true, waiting: '', query: () => (form.ready ? values.day : null), load: (day) => stockToBegin(ProjectID, day),
  })

  watch(() => stock.data, (found) => {
    if (!found) return
    const countOf = ({ AntiepidemicMaterialID: id }: MaterialLine) =>
      found.counts.find(({ AntiepidemicMaterialID }) => AntiepidemicMaterialID === id)
    isCounted.value = found.isOfDay && values.lines.some(countOf)
    for (const line of values.lines) line.StockQuantity = countOf(line)?.StockQuantity ?? null
    const entered = isCounted.value ? values.lines.filter(({ Value }) => !Value) : []
    earlierNeeds.value = new Map(entered.map((line) => [line.AntiepidemicMaterialID, countOf(line)?.NeedQuantity ?? null]))
    hasTyped.value = false
  })

  return {
    form, stock, withNeed,
    noteTyping() { hasTyped.value = true },
    enterNeed(line: MaterialLine, need: number | null) {
      line.NeedQuantity = need
      earlierNeeds.value = new Map([...earlierNeeds.value, [line.AntiepidemicMaterialID, null]])
    },
  }
}
