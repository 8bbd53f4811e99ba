import { ref, shallowRef, watch } from 'vue'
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
  stockToBegin,
} from '@/services/epidemicPrevention'
import { currentProject } from '@/services/projects'
import { today } from '@/utils'
import { isSame } from '@/utils/threeWay'

const REPLACE = '当前项目下今日已存在盘点记录，重新提交将覆盖原有记录，是否继续。'

interface StockValues {
  day: string
  lines: MaterialLine[]
}

type Stock = Awaited<ReturnType<typeof stockToBegin>>

const countOf = ({ counts }: Stock, { AntiepidemicMaterialID: id }: MaterialLine) =>
  counts.find(({ AntiepidemicMaterialID }) => AntiepidemicMaterialID === id)
const quantitiesOf = ({
  AntiepidemicMaterialID,
  NeedQuantity,
  StockQuantity,
}: Pick<MaterialLine, 'AntiepidemicMaterialID' | 'NeedQuantity' | 'StockQuantity'>) => [
  AntiepidemicMaterialID,
  NeedQuantity,
  StockQuantity,
]

/** One day's count of the materials. */
export function useStockForm() {
  const { CheckDate, path } = useQuery({ CheckDate: 'text', path: 'text' })
  const { ProID: ProjectID = '', ProName: ProjectName = '' } = currentProject() ?? {}
  const hasTyped = ref(false)
  /** The day already has a count. */
  const isCounted = ref(false)
  /** By material, what somebody entered for the day before. The new count takes its place, and must not lose it. */
  const earlierNeeds = shallowRef(new Map<string, number | null>())
  /** What the day began with on this page. */
  let shown: Stock | undefined
  /** By material, the stock that the page itself has filled in. Any other is what the user has counted, on whichever day. */
  const given = new Map<string, number | null>()
  /** It may have arrived without an answer. */
  let sent: ReturnType<typeof sentLines> | undefined
  const withNeed = (line: MaterialLine): MaterialLine => ({
    ...line,
    NeedQuantity: line.NeedQuantity ?? earlierNeeds.value.get(line.AntiepidemicMaterialID) ?? null,
  })

  useLeaving({ hasWork: () => hasTyped.value })
  const form: Form<StockValues> = useForm<StockValues>({
    values: { day: '', lines: [] },
    start: async () => ({
      lines: await neededMaterials(ProjectID),
      day: CheckDate || today(),
    }),
    checks: [
      [() => stock.data, '当日库存还没有加载，请稍后再提交'],
      [({ lines }) => sentLines(lines.map(withNeed)).length, '请输入需求量和库存量'],
    ],
    async agree() {
      if (!isOffline()) await catchUp()
      return !isCounted.value || isConfirmed('操作确认', REPLACE, '提交')
    },
    send({ day, lines }) {
      sent = sentLines(lines.map(withNeed))
      return MaterialInventoryBatchSave({ ProjectID, ProjectName, CheckDate: slashDay(day), DetailList: sent })
    },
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
    silent: true,
    waiting: '',
    query: () => (form.ready ? values.day : null),
    load: (day) => stockToBegin(ProjectID, day),
  })

  const needsOf = (found: Stock) =>
    new Map(
      (isOfDay(found) ? values.lines : [])
        .filter(({ Value }) => !Value)
        .map((line) => [line.AntiepidemicMaterialID, countOf(found, line)?.NeedQuantity ?? null]),
    )
  const isOfDay = (found: Stock) => found.isOfDay && values.lines.some((line) => countOf(found, line))

  function fillIn(found: Stock) {
    for (const line of values.lines) {
      const { AntiepidemicMaterialID: id, StockQuantity } = line
      if (StockQuantity !== (given.get(id) ?? null)) continue
      line.StockQuantity = countOf(found, line)?.StockQuantity ?? null
      given.set(id, line.StockQuantity)
    }
  }

  watch(
    () => stock.data,
    (found) => {
      if (!found) return
      isCounted.value = isOfDay(found)
      // An emptied field holds no count that could be kept: saved without it, the day would lose its own.
      for (const line of values.lines) if (line.StockQuantity === null) given.delete(line.AntiepidemicMaterialID)
      fillIn(found)
      earlierNeeds.value = needsOf(found)
      shown = found
      sent = undefined
    },
  )

  /** Somebody may have counted the day meanwhile: where nothing was typed here, his figures stand. */
  async function catchUp() {
    const [before, found] = [shown!, await whileWaiting(() => stockToBegin(ProjectID, values.day))]
    if (sent && found.isOfDay && isSame(found.counts.map(quantitiesOf), sent.map(quantitiesOf))) return
    fillIn(found)
    const [oldNeeds, needs] = [needsOf(before), needsOf(found)]
    const typed = [...earlierNeeds.value].filter(([id, need]) => need !== oldNeeds.get(id))
    earlierNeeds.value = new Map([...needs, ...typed])
    isCounted.value = isOfDay(found)
    shown = found
  }

  return {
    form,
    stock,
    withNeed,
    noteTyping() {
      hasTyped.value = true
    },
    enterNeed(line: MaterialLine, need: number | null) {
      line.NeedQuantity = need
      earlierNeeds.value = new Map([...earlierNeeds.value, [line.AntiepidemicMaterialID, null]])
    },
  }
}
