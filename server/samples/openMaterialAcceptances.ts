import {
  MATERIAL_STATUS,
  LABORATORY_TEST_STATUS,
  MATERIAL_TRACK_TYPE,
} from '../../src/services/materialAcceptance/rules'
import { sampleId } from '../company/records'
import type { Store } from '../store/store'
import { HOUR, timeWithDashes } from '../times'
import { assignMaterialTask, type MaterialAcceptance } from '../work/materialAcceptances'
import { addDelivery, materialClasses } from './parts/materials'
import { byMobile, type Site, sitesOf } from './parts/sites'

const { ARRIVAL, SUPERVISOR, OWNER, ACCEPTED, FAILED, EXIT, LEFT, DOWNGRADED, VOID } = MATERIAL_STATUS
const { ARRIVED, FIRST_PASSED, PASSED, TEST_PASSED, TEST_REPEATED, TEST_FAILED } = MATERIAL_TRACK_TYPE

interface Story {
  status: number
  /** The people of the delivery have sample accounts. Without it, their colleagues take part. */
  named?: true
  /** Hours since the application. */
  since: number
  steps?: number[]
  test?: number
  lacks?: 'supervisor' | 'acceptor'
  fields?: Partial<MaterialAcceptance>
}

const stories: Story[] = [
  { status: ARRIVAL, named: true, since: 3, fields: { UsePart: '3#楼标准层' } },
  { status: ARRIVAL, since: 7, lacks: 'acceptor' },
  { status: ARRIVAL, since: 11, fields: { DeliveryNoteID: sampleId('delivery note') } },
  { status: SUPERVISOR, since: 26, steps: [ARRIVED], fields: { UsePart: '2#楼标准层' } },
  { status: SUPERVISOR, since: 28, steps: [ARRIVED], fields: { IsAcceptance: false } },
  { status: OWNER, named: true, since: 50, steps: [ARRIVED, FIRST_PASSED], test: LABORATORY_TEST_STATUS.FIRST },
  { status: OWNER, since: 52, steps: [ARRIVED], lacks: 'supervisor' },
  { status: OWNER, since: 55, steps: [ARRIVED, FIRST_PASSED], fields: { IsPullSuccess: 1 } },
  { status: ACCEPTED, since: 74, steps: [ARRIVED, FIRST_PASSED, PASSED], test: LABORATORY_TEST_STATUS.FIRST },
  {
    status: ACCEPTED,
    since: 76,
    steps: [ARRIVED, FIRST_PASSED, PASSED, TEST_REPEATED],
    test: LABORATORY_TEST_STATUS.SECOND,
  },
  {
    status: ACCEPTED,
    since: 98,
    steps: [ARRIVED, FIRST_PASSED, PASSED, TEST_PASSED],
    test: LABORATORY_TEST_STATUS.PASSED,
  },
  { status: FAILED, since: 100, steps: [ARRIVED, MATERIAL_TRACK_TYPE.FAILED] },
  { status: EXIT, since: 102, steps: [ARRIVED, MATERIAL_TRACK_TYPE.FAILED] },
  {
    status: EXIT,
    since: 121,
    steps: [ARRIVED, FIRST_PASSED, PASSED, TEST_FAILED],
    test: LABORATORY_TEST_STATUS.FAILED,
  },
  { status: LEFT, since: 124, steps: [ARRIVED, FIRST_PASSED, MATERIAL_TRACK_TYPE.FAILED_EXIT] },
  { status: DOWNGRADED, since: 126, steps: [ARRIVED, FIRST_PASSED, MATERIAL_TRACK_TYPE.DOWNGRADED] },
  { status: VOID, since: 150, steps: [MATERIAL_TRACK_TYPE.VOID] },
]

const notes: Record<number, string> = {
  [ARRIVED]: '数量与送货单一致',
  [FIRST_PASSED]: '外观、规格与样板相符',
  [PASSED]: '同意使用',
  [MATERIAL_TRACK_TYPE.FAILED]: '表面锈蚀严重，申请退场',
  [MATERIAL_TRACK_TYPE.FAILED_EXIT]: '规格与合同不符',
  [MATERIAL_TRACK_TYPE.DOWNGRADED]: '用于临时设施',
  [TEST_PASSED]: '检测报告合格',
  [TEST_REPEATED]: '抗拉强度偏低，加倍取样',
  [TEST_FAILED]: '复检仍不合格',
  [MATERIAL_TRACK_TYPE.VOID]: '重复申请',
}

const byReceiver: number[] = [ARRIVED]
const byOwner: number[] = [
  PASSED,
  MATERIAL_TRACK_TYPE.FAILED_EXIT,
  MATERIAL_TRACK_TYPE.DOWNGRADED,
  MATERIAL_TRACK_TYPE.VOID,
]

function addStory(
  store: Store,
  site: Site,
  { status, named, since, steps = [], test, lacks, fields }: Story,
  number: number,
) {
  const [recipient, supervisor, acceptor] = (
    [
      [site.builders, '13800000003'],
      [site.supervisors, '13800000002'],
      [site.engineers, '13800000001'],
    ] as const
  ).map(([people, mobile]) => (named ? byMobile(store, people, mobile) : people.at(-1)))
  if (!recipient || !supervisor || !acceptor) return
  const actorOf = (kind: number) =>
    byReceiver.includes(kind) ? recipient : byOwner.includes(kind) ? acceptor : supervisor
  const classes = materialClasses(store)
  const time = Date.now() - since * HOUR
  const timeOf = (index: number) => time + (index + 1) * (since / (steps.length + 2)) * HOUR
  const record = addDelivery(store, {
    key: `open material ${site.project.ProID} ${number}`,
    site,
    time,
    material: classes[number % classes.length]!,
    recipient,
    supervisor: lacks === 'supervisor' ? null : supervisor,
    acceptor: lacks === 'acceptor' ? null : acceptor,
    steps: steps.map((kind, index) => ({
      kind,
      by: actorOf(kind),
      time: timeOf(index),
      note: notes[kind],
      photo: number + index,
    })),
    fields: {
      Status: status,
      IsInspection: test !== undefined,
      InspectionStatus: test ?? null,
      CcAccountStr: acceptor.ID,
      CcAccountNameStr: acceptor.UserName,
      AcceptanceTime: status >= ACCEPTED && status !== EXIT ? timeWithDashes(timeOf(steps.length - 1)) : null,
      ...fields,
    },
  })
  assignMaterialTask(store, record, {
    title: status === ARRIVAL ? '材料进场申请' : '材料待验收',
    time: timeOf(steps.length - 1),
  })
}

/** Adds deliveries in every state to the first site, and one to the second. */
export function fill(store: Store): void {
  const [site, next] = sitesOf(store)
  if (site) stories.forEach((story, number) => addStory(store, site, story, number))
  if (next) addStory(store, next, { status: SUPERVISOR, since: 20, steps: [ARRIVED] }, stories.length)
}
