import { PROBLEM_STATUS, PROBLEM_STEP } from '../../src/services/checkProblems/actions'
import { type Building, buildings, sampleId, sections } from '../company/records'
import { sampleDocumentAddress } from '../drawings/documents'
import type { Store } from '../store/store'
import { DAY, timeWithDashes } from '../times'
import { assignProblemTask } from '../work/checkProblems'
import {
  EQUIPMENT_STATUS,
  equipmentInspections,
  type MechanicalEquipment,
  mechanicalEquipment,
} from '../work/constructionEquipment'
import { sendMessage } from '../work/tasks'
import { isHandedOver } from './parts/growth'
import { addStory, builder, engineer, type Story, supervisor } from './parts/problems'
import { byMobile, Chance, type Site, sitesOf } from './parts/sites'

const { NORMAL, ABNORMAL, WARNING } = EQUIPMENT_STATUS
const machines = [
  ['塔式起重机', 'QTZ80'],
  ['施工升降机', 'SC200/200'],
  ['物料提升机', 'SSD100'],
] as const

const checklist: [group: string, content: string][] = [
  ['基础与结构', '基础无积水、无沉降'],
  ['基础与结构', '标准节连接螺栓紧固'],
  ['安全装置', '限位器和力矩限制器灵敏'],
  ['安全装置', '吊钩保险完好'],
  ['电气系统', '电缆无破损，接地可靠'],
]

/** The faults that inspections have found, by the index of their item in `checklist`. */
const faults: Record<number, Pick<Story, 'text' | 'photo' | 'level' | 'status' | 'due' | 'steps' | 'checkItem'>> = {
  1: { text: '标准节连接螺栓松动 3 处', photo: 'crack', status: PROBLEM_STATUS.OPEN, due: 2, level: '一般' },
  2: { text: '起重力矩限制器失灵', photo: 'opening', status: PROBLEM_STATUS.OPEN, due: -1, level: '紧急' },
  4: {
    text: '配电箱接地线脱落',
    checkItem: ['安全', '配电箱'],
    photo: 'opening',
    status: PROBLEM_STATUS.RECTIFIED,
    due: 1,
    level: '重要',
    steps: [[PROBLEM_STEP.REPLY, 'rectifier', '已重新接地并测试']],
  },
}

/** For each machine its inspections, oldest first: the indexes of the faults that they found. */
const careers: number[][][] = [[[], [], []], [[], [1, 4]], [[4], [2]], [], [[], []]]

/** The place of problems with a machine: the building beside it, without a floor or a room. */
function placeBeside(store: Store, { ProjectID, Position }: MechanicalEquipment) {
  const { BuildingID, BuildingName } = store.table(buildings).where({ ProjectID, BuildingName: Position! })[0]!
  return {
    BuildingID,
    BuildingName,
    BuildingUnitID: undefined,
    BuildingUnitName: undefined,
    FloorID: undefined,
    FloorName: undefined,
    RoomID: undefined,
    RoomName: undefined,
    ProjectPicUrl: undefined,
    ProjectPicTagJson: '[]',
  }
}

function inspect(
  store: Store,
  site: Site,
  machine: MechanicalEquipment,
  faultNumbers: number[],
  time: number,
  chance: Chance,
  isNewest: boolean,
) {
  const inspector = byMobile(store, site.supervisors, supervisor)!
  const MEIRID = sampleId(`inspection ${machine.MEID} ${Math.round(time / DAY)}`)
  const problems = new Map(
    faultNumbers.map((item) => {
      const fault = faults[item]!
      // The faults that earlier inspections found are rectified.
      const story: Story = isNewest
        ? fault
        : {
            ...fault,
            status: PROBLEM_STATUS.DONE,
            steps: [
              [PROBLEM_STEP.REPLY, 'rectifier', '已整改'],
              [PROBLEM_STEP.AGREE, 'retester', '复验合格'],
            ],
          }
      const problem = addStory(
        store,
        site,
        {
          checkItem: ['安全', machine.ParameterExtName === '塔式起重机' ? '塔吊' : '施工电梯'],
          ...story,
          rectifier: builder,
          creator: supervisor,
          retester: engineer,
        },
        item,
        time,
        chance,
        {
          CheckProblemID: sampleId(`problem ${MEIRID} ${item}`),
          ProblemType: 7,
          ...placeBeside(store, machine),
        },
      )
      if (isNewest) assignProblemTask(store, problem, time)
      return [item, problem.CheckProblemID]
    }),
  )
  const title = `${machine.ParameterExtName}巡检表`
  store.table(equipmentInspections).put({
    MEIRID,
    MEID: machine.MEID,
    CreateTime: timeWithDashes(time),
    CreaterName: inspector.UserName,
    Status: faultNumbers.includes(2) ? WARNING : faultNumbers.length ? ABNORMAL : NORMAL,
    FileList: ['pdf', 'jpg'].map((type) => ({
      FileName: `${title}.${type}`,
      FileUrl: sampleDocumentAddress(title, type),
    })),
    RecordItemList: checklist.map(([GroupName, Content], item) => ({
      GroupName,
      Content,
      IsNormal: !problems.has(item),
      InspectionResult: problems.has(item) ? faults[item]!.text : '符合要求',
      CheckProblemID: problems.get(item) ?? null,
    })),
  })
}

function addMachine(
  store: Store,
  { project: { ProID, ProName }, builders }: Site,
  building: Building,
  number: number,
  EnableStatus = 1,
) {
  const [ParameterExtName, EquipmentModel] = machines[number % machines.length]!
  return store.table(mechanicalEquipment).put({
    MEID: sampleId(`machine ${ProID} ${number}`),
    ProjectID: ProID,
    ProjectName: ProName,
    Position: building.BuildingName,
    EquipmentNo: `JX-${String(number + 1).padStart(3, '0')}`,
    ParameterExtName,
    EquipmentModel,
    EnableStatus,
    ParameterExtID: sampleId(`machine type ${ParameterExtName}`),
    ContractRangeName: store.table(sections).get(building.PrimaryContractRangeID)?.PrimaryContractRangeName ?? '',
    PrimaryCompanyName: builders[0]!.OrgName,
    CreateTime: timeWithDashes(Date.now() - (90 - number) * DAY),
  })
}

function warn(store: Store, { project, engineers }: Site, { MEID, ParameterExtName, Position }: MechanicalEquipment) {
  sendMessage(store, byMobile(store, engineers, engineer)!.ID, {
    module: 22,
    record: MEID,
    place: project,
    next: [],
    code: 58,
    title: '大型机械设备预警',
    text: `${ParameterExtName}(${Position})`,
    time: Date.now() - DAY,
  })
}

/** Adds a machine at each unfinished building. On the first site they show every state, and one more machine is out of use. */
export function fill(store: Store): void {
  const chance = new Chance()
  sitesOf(store).forEach((site, place) => {
    const places = store
      .table(buildings)
      .where({ ProjectID: site.project.ProID })
      .filter((building) => !isHandedOver(site.project.ProName, building))
    places.forEach((building, number) => {
      const machine = addMachine(store, site, building, number)
      const career = place ? [[], []] : careers[number % careers.length]!
      career.forEach((faultNumbers, index) => {
        const isNewest = index === career.length - 1
        const time = Date.now() - ((career.length - index) * 10 - 8) * DAY
        inspect(store, site, machine, faultNumbers, time, chance, isNewest)
        if (isNewest && faultNumbers.includes(2)) warn(store, site, machine)
      })
    })
    if (!place) addMachine(store, site, places[0]!, places.length, 2)
  })
}
