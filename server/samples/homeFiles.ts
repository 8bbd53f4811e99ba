import { PROBLEM_STATUS, PROBLEM_STEP } from '../../src/services/checkProblems/actions'
import { MEASURED_BY_ROOM } from '../../src/services/measuredQuantity/rules'
import { type Room, sampleId } from '../company/records'
import { measureItems, settingParameters } from '../dictionaries/records'
import type { Store } from '../store/store'
import { DAY } from '../times'
import { assignProblemTask } from '../work/checkProblems'
import { addVisits } from './finishedMeasurements'
import { addStory, type Story } from './parts/problems'
import { Chance, placeOf, sitesOf } from './parts/sites'

const reply: NonNullable<Story['steps']>[number] = [PROBLEM_STEP.REPLY, 'rectifier', '已整改，请复验']

/** The problems of a home, from the concrete to the pipes, with the days since they were found. */
const faults: [days: number, trade: string, item: string, text: string][] = [
  [45, '土建', '外观质量', '剪力墙根部烂根'],
  [20, '土建', '墙体砌筑', '灰缝不饱满'],
  [11, '土建', '外窗防水', '窗框四周塞缝不密实'],
  [10, '安装', '管道安装', '排水管支架间距过大'],
]

/** Sets how many finished problems a room needs to count as ready, and adds two rooms that have them. */
export function fill(store: Store): void {
  store.table(settingParameters).put({ ParameterID: sampleId('parameter J'), Code: 'J', Value: String(faults.length) })
  const [building] = sitesOf(store)
  const [item] = store.table(measureItems).where({ Level: 1, MeasureMode: MEASURED_BY_ROOM })
  if (!building || !item) return
  const chance = new Chance(7)
  const add = (room: Readonly<Room>, [days, trade, name, text]: (typeof faults)[number], status: number) => {
    const story: Story = { status, due: 5 - days, text, checkItem: [trade, name], photo: 'crack', steps: [reply] }
    if (status === PROBLEM_STATUS.DONE) story.steps!.push([PROBLEM_STEP.AGREE, 'retester', '复验合格'])
    const time = Date.now() - days * DAY
    const number = Number(room.RoomName) * 100 + days
    const problem = addStory(store, building, story, number, time, chance, placeOf(room))
    if (status === PROBLEM_STATUS.RECTIFIED) assignProblemTask(store, problem, time)
  }
  for (const name of ['301', '302']) {
    const room = building.rooms.find(({ RoomName }) => RoomName === name)!
    for (const fault of faults) add(room, fault, PROBLEM_STATUS.DONE)
    // In room 302, one more problem waits for its check.
    if (name === '302') add(room, [8, '安装', '地漏', '地漏水封深度不足'], PROBLEM_STATUS.RECTIFIED)
    addVisits(store, { site: building, room, item }, Date.now() - 4 * DAY, chance)
  }
}
