import { sampleId } from '../company/records'
import { sampleDocumentAddress } from '../drawings/documents'
import type { Store } from '../store/store'
import { DAY, timeWithDashes } from '../times'
import { evaluatedBatches } from '../work/evaluatedBatches'
import { type Site, sitesOf } from './parts/sites'

/** A score in percent, which has slowly risen over the months. */
const score = (base: number, number: number, round: number) => (base + ((number * 7) % 5) - round * 0.3).toFixed(1)

function addBatch(store: Store, { project: { ProID, ProName } }: Site, round: number, hasReport: boolean) {
  const time = Date.now() - (12 + round * 30) * DAY
  const day = timeWithDashes(time)
  const name = `${Number(day.slice(0, 4))}年${Number(day.slice(5, 7))}月第三方评估`
  const parts = [
    `综合得分：${score(88, round + 2, round)}`,
    `实测实量：${score(93, round + 1, round)}`,
    `质量风险：${score(86, round, round)}`,
    ...(round % 3 ? [] : [`安全文明：${score(84, round + 3, round)}，临边防护须整改后复查`]),
  ]
  store.table(evaluatedBatches).put({
    InspectionBatchID: sampleId(`evaluation ${ProID} ${round}`),
    ProID,
    InspectionBatchName: name,
    EvaluationTime: day,
    Result: parts.slice(0, round % 4 === 3 ? 1 : undefined).join('|'),
    AssessmentReportUrl: hasReport ? sampleDocumentAddress(`${ProName}${name}报告`, 'pdf') : '',
  })
}

/** Adds 25 monthly evaluations to the first site and one to the second. Some of them have no report yet. */
export function fill(store: Store): void {
  const [site, other] = sitesOf(store)
  for (let round = 0; site && round < 25; round++) addBatch(store, site, round, round % 5 !== 1)
  if (other) addBatch(store, other, 0, false)
}
